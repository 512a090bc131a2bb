import { closeUpdateBanner, useUpdates } from '#page/hub/updates';
import { desktop } from '#page/outside/desktop';
import { IconButton } from '#page/ui/controls/Button';
import { Icon } from '#page/ui/Icon';

/** Announces a newer version, over the header. Its texts are Spanish in every language. */
export function UpdateBanner() {
  const { updateInfo, isUpdateBannerVisible } = useUpdates();
  if (!updateInfo || !isUpdateBannerVisible) return null;
  return (
    <div
      lang="es"
      role="status"
      className="notice tone-success animate-fade-in-down fixed inset-x-0 top-12 z-header mx-auto w-max max-w-[96vw] shadow-md"
    >
      <Icon name="check_circle" />
      <span>¡Hay una nueva versión de VELDO disponible! ({updateInfo.version})</span>
      <Link url={updateInfo.downloadUrl}>Descargar Actualización</Link>
      {updateInfo.notesUrl && <Link url={updateInfo.notesUrl}>Ver notas de la versión</Link>}
      <IconButton
        small
        icon="close"
        title="Cerrar"
        className="-my-1.5 -mr-2"
        onClick={closeUpdateBanner}
      />
    </div>
  );
}

function Link({ url, children }: { readonly url: string; readonly children: string }) {
  return (
    <button
      type="button"
      className="font-semibold whitespace-nowrap text-tone underline"
      onClick={() => desktop.openExternal(url)}
    >
      {children}
    </button>
  );
}

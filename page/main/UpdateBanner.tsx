/*
 * Offers a newer version in a notice bar, with a download link and, if there is one, a link to the
 * notes. It appears only while the store has update info and the banner is marked visible.
 */
import { closeUpdateBanner, useUpdates } from '#page/hub/updates';
import { desktop } from '#page/outside/desktop';
import { NoticeBar } from '#page/ui/notices';

/** Announces a newer version. Its texts are Spanish in every language. */
export function UpdateBanner() {
  const { updateInfo, isUpdateBannerVisible } = useUpdates();
  if (!updateInfo || !isUpdateBannerVisible) return null;
  return (
    <NoticeBar lang="es" closeLabel="Cerrar" onClose={closeUpdateBanner}>
      <span>¡Hay una nueva versión de VELDO disponible! ({updateInfo.version})</span>
      <Link url={updateInfo.downloadUrl}>Descargar Actualización</Link>
      {updateInfo.notesUrl && <Link url={updateInfo.notesUrl}>Ver notas de la versión</Link>}
    </NoticeBar>
  );
}

/**
 * A button rather than an anchor: the address goes to the desktop, and the page itself does not
 * navigate.
 */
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

import { closeModal } from '#page/hub/dialogs';
import { useHub } from '#page/hub/store';
import { ConfirmationModal } from '#page/ui/ConfirmationModal';
import { MainArea } from './MainArea';
import { TitleBar } from './TitleBar';
import { TopMessage } from './TopMessage';

export function App() {
  return (
    <>
      <TitleBar title="VELDO" />
      <MainArea />
      <TopMessage />
      <Question />
    </>
  );
}

function Question() {
  const config = useHub((hub) => hub.modalConfig);
  return config && <ConfirmationModal config={config} onClose={closeModal} />;
}

import { Chooser } from './Chooser';
import { FileUpload } from './FileUpload';
import { type UploadMode, uploadKinds } from './upload-kinds';
import { YoutubeImport } from './YoutubeImport';

interface CreatorProps {
  /** Without it, the user chooses how to start. */
  readonly uploadMode?: UploadMode;
  onClose(): void;
}

export function CreatorComponent({ uploadMode, onClose }: CreatorProps) {
  if (!uploadMode) return <Chooser onClose={onClose} />;
  if (uploadMode === 'youtube') return <YoutubeImport onClose={onClose} />;
  return <FileUpload kind={uploadKinds[uploadMode]} onClose={onClose} />;
}

/**
 * Every dialog of the main window. `openDialog('name', props)` shows one; the types of its props come from here.
 */
import { dialog, type DialogTable, type PropsByName } from './DialogHost';

/**
 * Each entry holds a loader with a dynamic import, so the code of a dialog is fetched when its
 * loader runs and not when this table is read. The paths must stay literal, since the type checker
 * and the bundler follow them. An entry with needsGuide is bound to the open guide: the image
 * editor, for one, closes when another guide is opened. The keys are the names by which dialogs
 * are known elsewhere, and the question before the window closes looks for 'imageEditor', so a
 * renamed key has to change there too.
 */
export const dialogs = {
  settings: dialog(async () => (await import('#page/settings/Settings')).Settings),
  profile: dialog(async () => (await import('./profile/ProfileModal')).ProfileModal),
  userManagement: dialog(
    async () => (await import('#page/admin/UserManagementModal')).UserManagementModal,
  ),

  moveStep: dialog(async () => (await import('#page/editor/steps/MoveStepModal')).MoveStepModal, {
    needsGuide: true,
  }),
  youtubeVideo: dialog(
    async () => (await import('#page/editor/youtube/YoutubeVideoModal')).YoutubeVideoModal,
    { needsGuide: true },
  ),
  aiImage: dialog(
    async () => (await import('#page/editor/ai/AIImageGenerationModal')).AIImageGenerationModal,
    { needsGuide: true },
  ),
  tutorialConfig: dialog(
    async () => (await import('#page/editor/export/TutorialConfigDialog')).TutorialConfigDialog,
    { needsGuide: true },
  ),
  embedGuide: dialog(
    async () => (await import('#page/editor/embed/EmbedGuideModal')).EmbedGuideModal,
    { needsGuide: true },
  ),
  videoPlayer: dialog(async () => (await import('#page/editor/videos/VideoPlayer')).VideoPlayer, {
    needsGuide: true,
  }),

  publishToConfluence: dialog(
    async () =>
      (await import('#page/publish/confluence/ConfluencePublishModal')).ConfluencePublishModal,
  ),
  publishToWordPress: dialog(
    async () =>
      (await import('#page/publish/wordpress/WordpressPublishModal')).WordpressPublishModal,
  ),
  publishToSharePoint: dialog(
    async () =>
      (await import('#page/publish/sharepoint/SharepointPublishModal')).SharepointPublishModal,
  ),
  publishViaFtp: dialog(
    async () => (await import('#page/publish/ftp/FtpPublishModal')).FtpPublishModal,
  ),
  publishToKB: dialog(
    async () =>
      (await import('#page/knowledge/publish/KnowledgeBasePublishModal')).KnowledgeBasePublishModal,
  ),

  renameGuide: dialog(
    async () => (await import('#page/library/dialogs/RenameGuideModal')).RenameGuideModal,
  ),
  createFolder: dialog(
    async () => (await import('#page/library/dialogs/CreateFolderDialog')).CreateFolderDialog,
  ),
  editFolder: dialog(
    async () => (await import('#page/library/dialogs/EditFolderModal')).EditFolderModal,
  ),
  creator: dialog(
    async () => (await import('#page/create/dialogs/CreatorComponent')).CreatorComponent,
  ),
  askAi: dialog(async () => (await import('#page/create/dialogs/AskAIModal')).AskAIModal),
  importUrl: dialog(
    async () => (await import('#page/create/dialogs/ImportUrlModal')).ImportUrlModal,
  ),
  imageReorder: dialog(
    async () => (await import('#page/create/dialogs/ImageReorderModal')).ImageReorderModal,
  ),
  sourcePicker: dialog(
    async () => (await import('#page/recorder/picker/ScreenSourcePicker')).ScreenSourcePicker,
  ),
  captureCountdown: dialog(
    async () => (await import('#page/create/captures/CaptureCountdown')).CaptureCountdown,
  ),
  imageEditor: dialog(
    async () => (await import('#page/editor/image-editing/StepImageEditor')).StepImageEditor,
    { needsGuide: true },
  ),
  massCrop: dialog(
    async () => (await import('#page/annotate/all-pictures/MassCropModal')).MassCropModal,
    { needsGuide: true },
  ),

  videoExport: dialog(
    async () => (await import('#page/video/slide-video/VideoExportModal')).VideoExportModal,
    { needsGuide: true },
  ),
  videoOriginalExport: dialog(
    async () =>
      (await import('#page/video/recorded-video/VideoOriginalExportModal'))
        .VideoOriginalExportModal,
    { needsGuide: true },
  ),
  gifExport: dialog(async () => (await import('#page/video/gif/GifExportModal')).GifExportModal),
  hidingWait: dialog(async () => (await import('./jobs/HidingWait')).HidingWait),
  videoPreview: dialog(async () => (await import('./jobs/VideoPreview')).VideoPreview),
} satisfies DialogTable;

/**
 * Adds to an interface of the hub by declaration merging. This exists for the type checker alone
 * and leaves nothing at run time, so the hub can know the props of each dialog without importing
 * the table or a component.
 */
declare module '#page/hub/dialogs' {
  // Has to be an interface, because a type alias cannot be merged. Its members derive from the
  // table, so a new entry is registered without a change here. That works because the table is
  // checked with satisfies: an annotation as DialogTable would widen the type and lose the exact
  // names and props.
  interface DialogRegistry extends PropsByName<typeof dialogs> {}
}

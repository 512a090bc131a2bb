import '#page/ui/theme.css';
import { lastLook } from '#page/outside/last-look';
import { guestLook, showColors } from '#page/session/colors';

/** What the windows of the program show. The address names the view: `index.html?view=recorder`. */
const views: Readonly<
  Record<string, () => Promise<{ readonly show: (root: HTMLElement) => unknown }>>
> = {
  main: () => import('#page/main/show'),
  recorder: () => import('#page/recorder/show'),
};

const root = document.getElementById('root');
if (!root) throw new Error('Could not find root element to mount to');
const named = new URLSearchParams(location.search).get('view') ?? 'main';
const view = Object.hasOwn(views, named) ? views[named] : views.main;
if (view) {
  // The page is first painted after this, in the colours that it had last. The texts take longer.
  showColors(lastLook.get() ?? guestLook);
  const look = import('#page/session/look').then(({ showLastLook }) => showLastLook());
  const [{ show }] = await Promise.all([view(), look]);
  show(root);
}

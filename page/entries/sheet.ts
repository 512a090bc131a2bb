// Every piece of the kit in every state and both themes: `npx vite`, then /sheet.html. The build leaves it out.
import '#page/ui/theme.css';
import { show } from '#page/ui/sheet/Sheet';

const root = document.getElementById('root');
if (root) show(root);

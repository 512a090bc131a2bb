import { Button } from '../controls/Button';
import { glyphs } from '../glyphs';
import { Icon } from '../Icon';
import { Empty, Notice, NoticeBar, Progress } from '../notices';
import * as pictures from '../pictures';
import type { Piece } from './piece';

export const signs: readonly Piece[] = [
  {
    name: 'Notice',
    use: 'Says beside a thing what happened to it.',
    show: () => (
      <div className="grid w-full grid-cols-2 gap-4">
        <Notice tone="info">You are in read-only mode.</Notice>
        <Notice tone="success">Guide published in the knowledge base.</Notice>
        <Notice tone="warning">The maximum limit of 100 steps has been reached.</Notice>
        <Notice
          tone="danger"
          action={
            <button type="button" className="font-semibold text-tone underline">
              Retry
            </button>
          }
        >
          The file could not be saved.
        </Notice>
      </div>
    ),
  },
  {
    name: 'NoticeBar',
    use: 'Announces something across a view until it is closed, and covers nothing.',
    show: () => (
      <div className="w-full">
        <NoticeBar closeLabel="Close" onClose={() => undefined}>
          Guide style has been updated.
          <Button small icon="undo">
            Undo
          </Button>
        </NoticeBar>
      </div>
    ),
  },
  {
    name: 'Progress, Empty',
    use: 'Work of more than two seconds; a list with nothing in it.',
    show: () => (
      <div className="grid w-full grid-cols-2 items-center gap-4">
        <div className="grid gap-4">
          <Progress label="Uploading" value={0.6} />
          <Progress label="Loading" />
        </div>
        <Empty icon="folder_open" title="This folder is empty">
          <p className="text-sm">You can move existing guides here or create a new one.</p>
        </Empty>
      </div>
    ),
  },
  {
    name: 'Classes',
    use: 'Where a class alone does it: card, tag, badge, number, link, toolbar, tooltip, spinner.',
    show: () => (
      <>
        <div className="card p-4">card</div>
        <button type="button" className="card hover p-4">
          card, a button under the pointer
        </button>
        <div className="card p-4" role="option" aria-selected tabIndex={0}>
          card, selected
        </div>
        <div className="card tone-question p-4">card tone-question</div>
        <span className="tag">tag</span>
        {['success', 'warning', 'danger', 'info', 'neutral'].map((tone) => (
          <span key={tone} className={`tag tone-${tone}`}>
            tone-{tone}
          </span>
        ))}
        <span className="badge">3</span>
        <span className="number">2.1</span>
        <button type="button" className="link text-sm">
          link
        </button>
        <span className="tooltip">tooltip</span>
        <span className="spinner text-primary" />
      </>
    ),
  },
  {
    name: 'Coloured icons',
    use: 'Icons in colours of their own, for the side list and the new-guide menu.',
    show: () => (
      <div className="flex flex-wrap gap-4 text-[24px]">
        {Object.entries(pictures).map(([name, Picture]) => (
          <figure key={name} className="grid justify-items-center gap-1">
            <Picture />
            <figcaption className="text-xs text-muted">{name}</figcaption>
          </figure>
        ))}
        <span className="flex gap-2 rounded-sm bg-primary p-2 text-on-primary">
          <pictures.FolderFilledIcon isActive customColor="#22C55E" />
          <pictures.StarFilledIcon isActive />
          <pictures.CloudFilledIcon isActive />
          <pictures.TrashFilledIcon isActive isOpen />
        </span>
        <pictures.FolderFilledIcon customColor="#22C55E" />
        <pictures.TrashFilledIcon isOpen />
      </div>
    ),
  },
  {
    name: 'Icon',
    use: 'A sign of the icon font, by its name.',
    show: () => (
      <div className="grid w-full grid-cols-[repeat(auto-fill,minmax(150px,1fr))] gap-2 text-xs">
        {glyphs.map((name) => (
          <span key={name} className="flex items-center gap-2">
            <Icon name={name} />
            {name}
          </span>
        ))}
      </div>
    ),
  },
];

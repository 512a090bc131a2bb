/*
 * Draws the window's title bar and passes its buttons on to the desktop. The maximized state
 * arrives in two ways, as the result of the bar's own maximize call and through the desktop's
 * change event. Both feed one state, which picks the title and icon of the middle button.
 */
import { useEffect, useState } from 'react';
import { desktop } from '#page/outside/desktop';
import mark from './mark.svg';

/** The window has no frame of its own: this bar moves it and holds its buttons. */
export function TitleBar({ title }: { readonly title: string }) {
  const [maximized, setMaximized] = useState(false);
  // React runs what the subscription returns as the cleanup on unmount.
  useEffect(() => desktop.onWindowMaximizedStateChanged(setMaximized), []);
  return (
    <header lang="en" className="titlebar">
      <div className="titlebar-draggable">
        <img src={mark} className="size-5" alt="" />
        <span dir="auto" className="titlebar-title">
          {title}
        </span>
      </div>
      <div className="titlebar-controls">
        <TitleBarButton title="Minimize" icon="remove" onClick={desktop.minimizeWindow} />
        <TitleBarButton
          title={maximized ? 'Restore' : 'Maximize'}
          icon={maximized ? 'filter_none' : 'crop_square'}
          onClick={() => void desktop.maximizeWindow().then(setMaximized)}
        />
        <TitleBarButton title="Close" icon="close" close onClick={desktop.closeWindow} />
      </div>
    </header>
  );
}

/**
 * Calls the handler without the click event, so functions passed bare, such as
 * `desktop.minimizeWindow`, get no argument.
 */
function TitleBarButton(props: {
  readonly title: string;
  readonly icon: string;
  readonly close?: boolean;
  readonly onClick: () => void;
}) {
  return (
    <button
      type="button"
      className={props.close ? 'titlebar-button close' : 'titlebar-button'}
      title={props.title}
      onClick={() => props.onClick()}
    >
      <span className="material-icons-outlined" aria-hidden>
        {props.icon}
      </span>
    </button>
  );
}

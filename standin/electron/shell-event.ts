export type ShellEvent<Details extends object> = Details & {
  readonly defaultPrevented: boolean;
  preventDefault(): void;
};

/** Creates the event object that listeners receive as their first argument. */
export function shellEvent<Details extends object>(details: Details): ShellEvent<Details> {
  let prevented = false;
  return Object.defineProperty(
    {
      ...details,
      preventDefault() {
        prevented = true;
      },
    },
    'defaultPrevented',
    { get: () => prevented },
  ) as ShellEvent<Details>;
}

/** Casts a partial stand-in class to the real Electron type. */
export const asReal = <Real>(own: unknown) => own as Real;

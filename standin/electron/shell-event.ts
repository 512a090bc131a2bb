export type ShellEvent<About extends object> = About & {
  readonly defaultPrevented: boolean;
  preventDefault(): void;
};

/** The first value that every listener gets. */
export function shellEvent<About extends object>(about: About): ShellEvent<About> {
  let prevented = false;
  return Object.defineProperty(
    {
      ...about,
      preventDefault() {
        prevented = true;
      },
    },
    'defaultPrevented',
    { get: () => prevented },
  ) as ShellEvent<About>;
}

/** The own classes have only the members that the program uses; here they pass for the real ones. */
export const asReal = <Real>(own: unknown) => own as Real;

const numbers: Readonly<Record<string, number | undefined>> = {
  ERR_ABORTED: -3,
  ERR_CONNECTION_REFUSED: -102,
  ERR_NAME_NOT_RESOLVED: -105,
  ERR_INTERNET_DISCONNECTED: -106,
};

/** The number that Chromium gives a failure by; -2, a failure without a name, for those that nobody asks about. */
export const errorNumber = (code: string) => numbers[code] ?? -2;

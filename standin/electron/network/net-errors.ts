const numbers: Readonly<Record<string, number | undefined>> = {
  ERR_ABORTED: -3,
  ERR_CONNECTION_REFUSED: -102,
  ERR_NAME_NOT_RESOLVED: -105,
  ERR_INTERNET_DISCONNECTED: -106,
};

/** Returns Chromium's number for a network error, or -2 (ERR_FAILED) for those not listed. */
export const errorNumber = (code: string) => numbers[code] ?? -2;

/** Chromium's error for a navigation that another one replaced, or that was cancelled on purpose. */
export const ERR_ABORTED = -3;

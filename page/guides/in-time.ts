/** Waits for work, but not for ever. Work that takes longer still goes on, and nobody hears of its end. */
export async function inTime<T>(work: Promise<T>, limit: number, complaint: string): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const late = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => reject(new Error(complaint)), limit);
  });
  try {
    return await Promise.race([work, late]);
  } finally {
    clearTimeout(timer);
  }
}

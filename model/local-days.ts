/** Calendar days in the local time zone, written yyyy-mm-dd as date inputs write them. */

/** Both days are included. An empty text leaves that side open. */
export interface DayRange {
  readonly startDate: string;
  readonly endDate: string;
}

export function localDay(date: Date): string {
  const pad = (value: number, length: number) => String(value).padStart(length, '0');
  return `${pad(date.getFullYear(), 4)}-${pad(date.getMonth() + 1, 2)}-${pad(date.getDate(), 2)}`;
}

/** A time without a zone is parsed as local; a bare date would be UTC. */
export function startOfDay(day: string): Date {
  return new Date(`${day}T00:00:00`);
}

/** The day's last millisecond, also where the clocks go back at midnight and 23:59 comes twice. */
export function endOfDay(day: string): Date {
  const nextDay = startOfDay(day);
  nextDay.setHours(24, 0, 0, 0);
  return new Date(nextDay.getTime() - 1);
}

/** From a month ago until today. A day that the earlier month lacks rolls over: 31 March gives 3 March. */
export function pastMonth(today: Date): DayRange {
  const start = new Date(today.getFullYear(), today.getMonth() - 1, today.getDate());
  return { startDate: localDay(start), endDate: localDay(today) };
}

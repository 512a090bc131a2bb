import { readFileSync, readdirSync } from 'node:fs';
import type { Program } from '../../e2e/support/driver';
import { report } from './report';

type Peaks = Readonly<Record<'the desktop process' | 'the page', number>>;

export interface ProcessUsage {
  readonly id: string;
  readonly isPage: boolean;
  readonly cpuSeconds: number;
  readonly peakMegabytes: number;
}

/** Returns what the app and each of its child processes have used so far. Linux only. */
export function processesOf({ userData }: Program): ProcessUsage[] {
  const own = new Map<string, ProcessUsage>();
  const ids = readdirSync('/proc').filter((name) => /^\d+$/.test(name));
  for (const id of ids.toSorted((a, b) => Number(a) - Number(b))) {
    const read = (file: string) => readFileSync(`/proc/${id}/${file}`, 'latin1');
    try {
      const [, state = ''] = read('stat').split(') ');
      const fields = state.split(' ');
      if (!own.has(fields[1] ?? '') && !read('environ').includes(userData)) continue;
      own.set(id, {
        id,
        isPage: read('cmdline').includes('--type=renderer'),
        cpuSeconds: (Number(fields[11]) + Number(fields[12])) / 100,
        peakMegabytes: Number(/VmHWM:\s+(\d+)/.exec(read('status'))?.[1] ?? 0) / 1024,
      });
    } catch {
      // The process has ended.
    }
  }
  return [...own.values()];
}

/** The peak memory so far of the desktop process and of the largest page, in megabytes. */
export function peaksOf(program: Program): Peaks {
  const pages = processesOf(program).filter(({ isPage }) => isPage);
  return {
    'the desktop process': memoryOf(program.pid, 'VmHWM'),
    'the page': Math.max(...pages.map(({ peakMegabytes }) => peakMegabytes)),
  };
}

/** Prints the peaks so far beside earlier ones. */
export function reportPeaks(program: Program, before: Peaks): void {
  const peaks = peaksOf(program);
  for (const name of ['the desktop process', 'the page'] as const)
    report(`  peak memory of ${name}`, peaks[name], {
      unit: 'MB',
      yardstick: { name: 'before', value: before[name] },
    });
}

/** A process's current or peak memory, in megabytes. */
export function memoryOf(pid: number | undefined, field: 'VmRSS' | 'VmHWM'): number {
  const status = readFileSync(`/proc/${pid}/status`, 'utf8');
  return Math.round(Number(new RegExp(`${field}:\\s+(\\d+)`).exec(status)?.[1]) / 1024);
}

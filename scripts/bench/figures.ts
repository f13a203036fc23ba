import { type ChildProcess, spawnSync } from 'node:child_process';
import { cpus, loadavg } from 'node:os';

/** Prints one figure with its goal beside it. */
export function tell(name: string, value: number, unit: string, goal: number, most = true): void {
  const met = most ? value <= goal : value >= goal;
  if (!met) process.exitCode = 1;
  const [shown, bound] = [value, goal].map((number) => `${Math.round(number).toLocaleString('en')} ${unit}`);
  console.log(
    `${met ? 'ok    ' : 'MISSED'} ${name.padEnd(66)} ${shown.padStart(10)}   goal: ${most ? '≤' : '≥'} ${bound}`,
  );
}

/** The middle one of several measurements: a single disturbance doesn't count. */
export function middle(values: number[]): number {
  return values.toSorted((a, b) => a - b)[values.length >> 1];
}

/** Megabytes that a process and those it has started hold now. */
export function memoryOf({ pid }: ChildProcess): number {
  // Linux can count once what several of them share: the program and the pages of the books.
  const size = process.platform === 'linux' ? 'pss' : 'rss';
  const { stdout } = spawnSync('ps', ['-A', '-o', `pid=,ppid=,${size}=`], { encoding: 'utf8' });
  const processes = stdout
    .trim()
    .split('\n')
    .map((line) => line.trim().split(/\s+/).map(Number));
  return processes.reduce((sum, [own, parent, held]) => sum + (own === pid || parent === pid ? held : 0), 0) / 1024;
}

/** Says when other work has slowed the figures. The bench itself keeps two or three processors busy. */
export function tellLoad(before: number): void {
  const busy = Math.max(before, loadavg()[0]);
  if (busy > cpus().length / 2) {
    console.log(`The machine is busy with other things (load ${busy.toFixed(0)}): alone, it is faster than this.`);
  }
}

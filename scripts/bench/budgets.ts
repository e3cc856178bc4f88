/** What is measured, and the most it may be. The ratios compare with the bare engine in the same run. */
export const BUDGETS = {
  firstScreenSize: { title: 'JavaScript and styles of the first screen, gzipped', unit: 'kB', budget: 350 },
  start: { title: 'Start to first screen', unit: 'ms', budget: 1000 },
  login: { title: 'From login to an open database', unit: 'ms', budget: 350 },
  bulkSave: { title: 'Saving 10,000 rows : the bare bulk statement', unit: ': 1', budget: 2 },
  nextPage: { title: 'Next page of a list over 100,000 rows : the same SQL', unit: ': 1', budget: 1.5 },
  save: { title: 'One save, confirmed on disk', unit: 'ms', budget: 5 },
  firstSync: { title: 'First synchronisation : fetching and storing the same', unit: ': 1', budget: 1.5 },
  longestTask: { title: 'Longest task of the page during a synchronisation', unit: 'ms', budget: 50 },
  slowStart: { title: 'On a cheap phone: start to first screen', unit: 'ms', budget: 1000 },
  slowLogin: { title: '… from login to an open database', unit: 'ms', budget: 1500 },
  slowList: { title: '… from the tap in the menu to the rows of a list', unit: 'ms', budget: 800 },
  slowRecord: { title: '… from the tap on a row to the record', unit: 'ms', budget: 400 },
  slowCalendar: { title: '… from the tap to the calendar with 2,000 visits a month', unit: 'ms', budget: 800 },
  slowProjects: { title: '… from the tap to the cards of project management', unit: 'ms', budget: 800 },
  slowAgenda: { title: '… from the tap to the agenda of a day with 90 visits', unit: 'ms', budget: 800 },
};

/**
 * The names of the figures come from the table itself, so a new entry there is at once a valid key
 * here and in the report.
 */
export type Figure = keyof typeof BUDGETS;

export interface Measured {
  value: number;
  /** What a ratio was made of. */
  detail?: string;
}

/**
 * Partial, because each measurement yields only its own figures and one that failed yields none.
 */
export type Figures = Partial<Record<Figure, Measured>>;

/**
 * Sorts a copy, so the caller keeps its order. With an even count it takes the upper of the two
 * middle values: 4, 1, 3, 2 gives 3. The list must hold at least one value.
 */
export function median(values: number[]): number {
  return [...values].sort((a, b) => a - b)[Math.floor(values.length / 2)];
}

/**
 * Divides the two medians, not round by round, so one slow round on either side hardly counts.
 * Medians of 30 and 20 ms give 1.5 with the detail "30.0 ms : 20.0 ms". Only the detail is
 * rounded.
 */
export function ratio(values: number[], bare: number[]): Measured {
  const [ours, theirs] = [median(values), median(bare)];
  return { value: ours / theirs, detail: `${ours.toFixed(1)} ms : ${theirs.toFixed(1)} ms` };
}

/**
 * The result of the work is dropped. If the work fails, its error passes through and there is no
 * time.
 */
export async function timed(work: () => Promise<unknown>): Promise<number> {
  const begun = performance.now();
  await work();
  return performance.now() - begun;
}

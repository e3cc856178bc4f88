/** Where the app reads the time. Tests and simulated histories move it. */
export const clock = {
  now: (): number => Date.now(),
};

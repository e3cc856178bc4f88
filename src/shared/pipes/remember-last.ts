/**
 * For pipes that are not pure: they are asked at every refresh of the screen, and work only when an argument differs.
 */
export function rememberLast<Args extends unknown[], Result>(work: (...args: Args) => Result) {
  let last: { args: Args; result: Result } | undefined;
  return (...args: Args): Result => {
    if (!last || args.some((arg, index) => arg !== last!.args[index])) last = { args, result: work(...args) };
    return last.result;
  };
}

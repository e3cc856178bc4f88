/** A request that the back end turns down. The message goes to the caller. */
export class Refusal extends Error {
  constructor(
    readonly status: 400 | 401 | 404 | 422 | 500,
    message: string,
  ) {
    super(message);
  }
}

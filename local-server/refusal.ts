/** Thrown by whoever cannot do what was asked: the caller gets it as an answer with `status` false. */
export class Refusal extends Error {
  readonly data: unknown;
  readonly httpStatus: number;

  constructor(message: string, data?: unknown, httpStatus = 200) {
    super(message);
    this.data = data;
    this.httpStatus = httpStatus;
  }
}

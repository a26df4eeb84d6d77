/** An error response that is thrown, so that the rest of the handler doesn't run. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    readonly body: object,
  ) {
    const { message = `refused with ${status}` } = body as { message?: string }
    super(message)
  }

  get response(): Response {
    return Response.json(this.body, { status: this.status })
  }
}

/**
 * Creates an error response to throw: `throw refuse(409, 'This review is still running.')`. Pass an
 * object if the app reads other fields.
 */
export function refuse(status: number, body: string | object): Refusal {
  // Some panels read `error`, others `message`.
  return new Refusal(status, typeof body === 'string' ? { error: body, message: body } : body)
}

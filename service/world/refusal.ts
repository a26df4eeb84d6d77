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
 * Creates an error response that a handler can throw:
 * `throw refuse(409, 'This review is still running.')`. If the app reads other fields than the
 * message, pass an object.
 */
export function refuse(status: number, body: string | object): Refusal {
  // Send the message in two fields, because some panels read `error`, and others `message`.
  return new Refusal(status, typeof body === 'string' ? { error: body, message: body } : body)
}

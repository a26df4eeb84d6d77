/** An answer that is thrown: the rest of the handler doesn't run. */
export class Refusal extends Error {
  constructor(readonly response: Response) {
    super(`refused with ${response.status}`)
  }
}

/** `refuse(422, { errors: { title: ['Give it a title.'] } })` or, for one sentence, `refuse(404, '…')`. */
export function refuse(status: number, body: string | object): Refusal {
  return new Refusal(Response.json(typeof body === 'string' ? { error: body } : body, { status }))
}

/*
 * Keeps customers' requests in a table and adds two views of a single request: its transcript and,
 * for phone calls, its recording. Both are made from the stored `conversation` when they are asked
 * for; no audio is stored. A request without a conversation still gets a transcript, built from
 * its own details. The transcript also tells the client where the recording is, so the two routes
 * have to agree on which requests have one.
 */
import { CUSTOMERS } from '../company.ts'
import { daysFromNow } from '../dates.ts'
import { hum } from '../samples/speech.ts'
import { refuse, type Table, type World } from '../world.ts'

export interface ServiceRequest {
  id: number
  revision: number
  request_type:
    | 'appointment'
    | 'support'
    | 'quote'
    | 'general_inquiry'
    | 'staff_message'
    | 'complaint'
    | 'follow_up'
  status:
    | 'requested'
    | 'confirmed'
    | 'in_progress'
    | 'waiting'
    | 'resolved'
    | 'completed'
    | 'cancelled'
    | 'no_show'
  priority: 'low' | 'normal' | 'high' | 'urgent'
  subject: string
  description: string
  source: 'phone' | 'widget' | 'email' | 'chat' | 'manual'
  client_name: string
  client_phone: string
  client_email: string
  created_at: string
  read_at: string | null
  is_spam: boolean
  /** The words through which it came; none where only its details were kept. */
  conversation: { role: string; content: string; timestamp: string }[]
}

/** What customers ask for, by whichever way they reach the company. */
export default function serviceRequests(world: World): Table<ServiceRequest> {
  const requests = world.table<ServiceRequest>({
    item: 'request',
    revision: true,
    blank: BLANK,
    sample: SAMPLE,
  })
  // Both routes decide by this one test, so a recording address is handed out just for those
  // requests that the recording route accepts.
  const isCall = ({ source }: ServiceRequest) => source === 'phone'

  world.on('GET /api/service-requests/:id/transcript', ({ params }) => {
    const request = requests.get(params.id)
    const { id, source, subject, description, created_at, conversation } = request
    // Without kept words the transcript is a single system message. The sample about the shingles
    // has no conversation and an empty description, so `||` moves on to the subject and the
    // message reads 'Choose the colour of the shingles', stamped with the time of the request.
    const original_available = conversation.length > 0
    const details = { role: 'system', content: description || subject, timestamp: created_at }
    return {
      messages: original_available ? conversation : [details],
      recording_url: isCall(request) ? `/api/service-requests/${id}/recording` : null,
      source_type: isCall(request) ? 'vapi_call' : source,
      original_available,
    }
  })
  world.on('GET /api/service-requests/:id/recording', ({ params }) => {
    const request = requests.get(params.id)
    if (!isCall(request)) throw refuse(404, 'There is no recording of this request.')
    // The words of both sides are joined in their stored order, without the roles, into one text
    // for `hum`.
    const words = request.conversation.map(({ content }) => content).join(' ')
    return new Response(hum(words, 'linden'), { headers: { 'Content-Type': 'audio/wav' } })
  })
  return requests
}

/**
 * A function, so that each new request can get its own creation time and its own `conversation`
 * array instead of sharing one.
 */
const BLANK = (): Partial<ServiceRequest> => ({
  request_type: 'general_inquiry',
  status: 'requested',
  priority: 'normal',
  subject: '',
  description: '',
  source: 'manual',
  client_name: '',
  client_phone: '',
  client_email: '',
  created_at: new Date().toISOString(),
  read_at: null,
  is_spam: false,
  conversation: [],
})

/**
 * Taken by position: another order in `CUSTOMERS` would put other names on the samples below.
 */
const [whitfield, milton, dunmore] = CUSTOMERS

/**
 * Copies a customer's contact details into the fields of a request. It has to stand above
 * `SAMPLE`, which calls it while the module loads.
 */
const from = ({ name, phone, email }: (typeof CUSTOMERS)[number]): Partial<ServiceRequest> => ({
  client_name: name,
  client_phone: phone,
  client_email: email,
})

/**
 * The times are reckoned from the moment the module loads, so the samples stay recent whenever the
 * service is started. They stand newest first.
 */
const SAMPLE: Partial<ServiceRequest>[] = [
  {
    ...from(milton),
    request_type: 'support',
    priority: 'urgent',
    subject: 'Water over the loading door',
    description: 'The old gutter overflows. The floor inside is wet.',
    source: 'phone',
    created_at: daysFromNow(-1, '21:40'),
    conversation: [
      {
        role: 'assistant',
        content: 'Brightwater Roofing, this is Quorvin. How can I help?',
        timestamp: daysFromNow(-1, '21:40'),
      },
      {
        role: 'caller',
        content: 'It’s Joan from the bakery. Water is coming in over the loading door.',
        timestamp: daysFromNow(-1, '21:41'),
      },
      {
        role: 'assistant',
        content: 'I’ll tell Maya at once. Is anything electric near the water?',
        timestamp: daysFromNow(-1, '21:41'),
      },
      {
        role: 'caller',
        content: 'No. But the flour has to come in at five.',
        timestamp: daysFromNow(-1, '21:42'),
      },
    ],
  },
  {
    ...from(dunmore),
    request_type: 'quote',
    subject: 'Gutters for the parish hall',
    description: 'They want a price before the spring fair.',
    source: 'email',
    created_at: daysFromNow(-1, '08:10'),
    conversation: [
      {
        role: 'client',
        content:
          'Dear Ms. Lindqvist,\n\nthe chapel looks splendid. Could you also do the gutters of the parish hall before the spring fair?\n\nPaul Garrow',
        timestamp: daysFromNow(-1, '08:10'),
      },
    ],
  },
  {
    ...from(whitfield),
    request_type: 'appointment',
    status: 'confirmed',
    subject: 'Choose the colour of the shingles',
    created_at: daysFromNow(-3, '11:25'),
    read_at: daysFromNow(-3, '11:50'),
  },
]

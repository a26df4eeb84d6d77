import { dateTimeFromNow } from '../../company/dates.ts'
import { createFakeSpeechWav } from '../../company/speech.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import contacts from '../contacts/contacts.ts'

export interface UnknownCall {
  id: number
  caller_number: string
  caller_name: string
  caller_email: string
  disposition: string
  duration_seconds: number
  ended_reason: string
  summary: string
  transcript: string
  vapi_call_id: string
  created_at: string
  /**
   * Number of the latest link to the call's recording, which is part of its URL. It increases each
   * time the app requests a new link, and is 0 if nothing was recorded.
   */
  link: number
}

const KEPT_MS = 4 * 86_400_000

/**
 * Endpoints for calls from unknown callers who didn't make a request. The calls are listed for four
 * days.
 */
export default function unknownCallers(world: World): Table<UnknownCall> {
  const calls = world.table<UnknownCall>({ item: 'call', blank: DEFAULT_FIELDS, sample: SAMPLE })
  const getRecentUnknownCalls = () =>
    calls.all().filter(({ created_at }) => Date.now() - Date.parse(created_at) < KEPT_MS)
  const getRecordingUrl = ({ id }: UnknownCall, linkNumber: number) =>
    linkNumber ? `/api/phone/unknown-callers/${id}/recording?link=${linkNumber}` : ''

  world.on('GET /api/phone/unknown-callers', ({ query }) => {
    const id = query.get('recording_id')
    if (!id)
      return {
        calls: getRecentUnknownCalls()
          .toSorted((a, b) => b.created_at.localeCompare(a.created_at))
          .map(({ link, ...call }) => ({
            ...call,
            caller_number_display: call.caller_number.replace(
              /^\+1(\d{3})(\d{3})(\d{4})$/,
              '($1) $2-$3',
            ),
            time_ago: `${Math.max(1, Math.round((Date.now() - Date.parse(call.created_at)) / 3_600_000))}h ago`,
            // The list always contains the first link of each recording. This link has expired if
            // the app has requested a new one since.
            recording_url: getRecordingUrl({ link, ...call }, link && 1),
          })),
      }
    const call = calls.get(id)
    if (!call.link) throw refuse(404, 'No recording is currently available for this call.')
    return { recording_url: getRecordingUrl(call, calls.change(id, { link: call.link + 1 }).link) }
  })
  world.on('GET /api/phone/unknown-callers/:id/recording', ({ params, query }) => {
    const call = calls.get(params.id)
    if (Number(query.get('link')) !== call.link) throw refuse(410, 'This link has expired.')
    const sound = createFakeSpeechWav(call.transcript || 'Hello? Hello?', 'marlow')
    return new Response(sound, { headers: { 'Content-Type': 'audio/wav' } })
  })
  world.on('DELETE /api/phone/unknown-callers/:id', ({ params }) => calls.remove(params.id))
  world.on('POST /api/phone/unknown-callers/:id/promote', ({ params, json }) => {
    const { caller_number, caller_email } = calls.get(params.id)
    const { first_name = '', last_name = '' } = json<{ first_name: string; last_name: string }>()
    if (!first_name.trim()) throw refuse(422, 'A contact needs a name.')
    const contact = { first_name, last_name, phone: caller_number, email: caller_email }
    const { id } = world.use(contacts).add({ ...contact, type: 'other' })
    calls.remove(params.id)
    return { success: true, contact_id: id }
  })
  return calls
}

const DEFAULT_FIELDS: Partial<UnknownCall> = {
  caller_name: '',
  caller_email: '',
  disposition: 'no_interaction',
  duration_seconds: 12,
  ended_reason: 'Caller hung up',
  summary: '',
  transcript: '',
  link: 0,
}

const SAMPLE: Partial<UnknownCall>[] = [
  {
    caller_number: '+15550100481',
    disposition: 'other',
    duration_seconds: 38,
    summary: 'Someone asked if this was the bakery, then apologized.',
    transcript: 'Quorvin: Brightwater Roofing, how can I help?\nCaller: Oh. Isn’t this the bakery?',
    vapi_call_id: 'call-481',
    created_at: dateTimeFromNow(-1, '10:12'),
    link: 1,
  },
  {
    caller_number: '+15550100467',
    disposition: 'robocall',
    duration_seconds: 21,
    summary: 'A recording offered a warranty for the van.',
    vapi_call_id: 'call-467',
    created_at: dateTimeFromNow(-1, '15:48'),
    link: 1,
  },
  {
    caller_number: '+15550100452',
    duration_seconds: 1,
    vapi_call_id: 'call-452',
    created_at: dateTimeFromNow(-2, '09:03'),
  },
  {
    caller_number: '+15550100439',
    caller_name: 'Rosa Lund',
    duration_seconds: 17,
    transcript: 'Quorvin: Brightwater Roofing, how can I help?\nCaller: I’ll try again later.',
    vapi_call_id: 'call-439',
    created_at: dateTimeFromNow(-2, '16:30'),
    // The first link to this call's recording has already expired, so the app has to request a new
    // one.
    link: 2,
  },
  {
    caller_number: '+15550100425',
    disposition: 'robocall',
    duration_seconds: 40,
    vapi_call_id: 'call-425',
    created_at: dateTimeFromNow(-3, '11:20'),
  },
]

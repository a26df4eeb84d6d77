/*
 * Fills an inbox with sample messages, serves it, and returns `notify` so that other features can
 * add to it. A message counts as unread while it has no `read_at`, and the unread list, its count
 * and read-all share that one test. The first sample message also has a conversation, which has to
 * be created before the inbox because the message carries its id.
 */
import { PEOPLE } from '../../company/company.ts'
import { dateTimeFromNow, getIsoTimeMinutesAgo } from '../../company/dates.ts'
import { followUpContextsByThread, FORWARD_TO_PERSON } from '../../assistant/next.ts'
import type { World } from '../../world/world.ts'
import serviceRequests from '../service-requests/requests.ts'
import conversations from './conversations.ts'

interface Message {
  id: number
  message: string
  sender_pref: string
  sender_name: string
  created_at: string
  read_at: string | null
  link_type: string | null
  link_id: number | null
  recipient_thread_id: number | null
}

/**
 * Messages from other users, and notifications from the service. The app lists them when the user
 * clicks the bell icon.
 */
export default function messages(world: World) {
  // Picks people by position and skips the first, so the order of `PEOPLE` matters.
  const [, tom, priya] = PEOPLE
  const { threads, addMessage } = world.use(conversations)
  const getSenderFields = ({ name, preferred_name }: (typeof PEOPLE)[number]) => ({
    sender_name: name,
    sender_pref: preferred_name,
  })
  const question = 'The scaffolding for Harbor Street arrives at seven. Can you open the gate?'
  const thread = threads.add({ title: 'Message from Tom' })
  // Repeats the text and the age of the inbox message, so that both places show the same message.
  addMessage(thread.id, {
    role: 'user',
    message: question,
    created_at: getIsoTimeMinutesAgo(12),
    author_id: tom.id,
    author_name: tom.name,
  })
  world.use(followUpContextsByThread).set(thread.id, FORWARD_TO_PERSON)
  // Without service requests, `leak` is undefined and the notification about the call gets a null
  // `link_id`.
  const [leak] = world.use(serviceRequests).all()
  const inbox = world.table<Message>({
    item: 'message',
    blank: { read_at: null, link_type: null, link_id: null, recipient_thread_id: null },
    // Puts the newest first. Comparing the strings gives the order in time only while all
    // `created_at` values share one ISO format and time zone.
    sort: (a, b) => b.created_at.localeCompare(a.created_at),
    sample: [
      {
        ...getSenderFields(tom),
        message: question,
        created_at: getIsoTimeMinutesAgo(12),
        recipient_thread_id: thread.id,
      },
      {
        ...getSenderFields(priya),
        message: 'Milton Bakery signed. I put the contract in their folder.',
        created_at: getIsoTimeMinutesAgo(200),
      },
      {
        sender_name: 'Quorvin',
        sender_pref: 'Quorvin',
        message: 'Joan Milton called at night: water over the loading door.',
        created_at: dateTimeFromNow(-1, '21:43'),
        link_type: 'service_request',
        link_id: leak?.id ?? null,
      },
      {
        ...getSenderFields(tom),
        message: 'Thanks for the ladder!',
        created_at: getIsoTimeMinutesAgo(3000),
        read_at: getIsoTimeMinutesAgo(2900),
      },
    ],
  })
  const getUnreadMessages = () => inbox.all().filter((message) => !message.read_at)
  const getCurrentIsoTime = () => new Date().toISOString()

  world.on('GET /api/messages', () => ({ messages: inbox.all() }))
  world.on('GET /api/messages/unread', () => ({ messages: getUnreadMessages() }))
  world.on('GET /api/messages/unread-count', () => ({ count: getUnreadMessages().length }))
  world.on('PATCH /api/messages/read-all', () => {
    // The loop runs over a filtered copy, so marking messages doesn't disturb it. Messages that
    // were read earlier keep their time.
    for (const { id } of getUnreadMessages()) inbox.change(id, { read_at: getCurrentIsoTime() })
  })
  world.on('PATCH /api/messages/:id/read', ({ params }) => {
    inbox.change(params.id, { read_at: getCurrentIsoTime() })
  })
  world.on('DELETE /api/messages/:id', ({ params }) => inbox.remove(params.id))

  return {
    /** Adds a notification about work that has run in the background. */
    notify: (message: string) =>
      inbox.add({
        sender_name: 'Quorvin',
        sender_pref: 'Quorvin',
        message,
        created_at: getCurrentIsoTime(),
      }),
  }
}

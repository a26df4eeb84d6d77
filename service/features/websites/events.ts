/*
 * Holds the events of the company's websites and answers the endpoints that list them, publish new
 * ones and generate their images. New events, whether from the samples, the publish endpoint or
 * the calendar import in automation.ts, all pass through one function that fills in defaults and
 * the public address. Images are stored as files, and an event refers to them by file id and
 * preview address. Publishing and image generation do their work inside runOperation, after the
 * input has been checked.
 */
import type { EventPayload } from '../../../src/panels/websites/events/draft.ts'
import type { WordPressEvent } from '../../../src/panels/websites/events/requests.ts'
import { dateFromNow } from '../../company/dates.ts'
import { paginate } from '../../world/paging.ts'
import { matchesSearch } from '../../world/search.ts'
import { refuse, type World } from '../../world/world.ts'
import blogSites from '../blog/sites.ts'
import { findIllustrationForTags } from '../creatives/pictures.ts'
import files from '../files/files.ts'
import wordpress from './wordpress.ts'

/**
 * The site_id tells the websites apart within the shared table and is removed from the listed
 * events.
 */
export type SiteEvent = WordPressEvent & { site_id: number }

/** Endpoints for past and upcoming events on the company's websites. */
export default function siteEvents(world: World) {
  const { getSite, runOperation, timezone, hasEventsPlugin } = world.use(wordpress)
  const storedFiles = world.use(files)
  const events = world.table<SiteEvent>({
    item: 'event',
    // Earliest first, with the id deciding between equal starts. Comparing text works because the
    // starts are written as date, then time, from the largest unit to the smallest.
    sort: (a, b) => a.start.localeCompare(b.start) || a.id - b.id,
  })
  const [roofing] = world.use(blogSites).all()

  // Adds an event in which the given fields replace the defaults. Callers that leave out the
  // status get a published event.
  function addWebsiteEvent(siteId: number, event: Partial<WordPressEvent>): SiteEvent {
    const { site_url: address } = getSite(siteId)
    const added = events.add({
      site_id: siteId,
      title: '',
      status: 'publish',
      start: '',
      end: '',
      all_day: false,
      venue: '',
      venue_id: 0,
      organizer: '',
      organizer_id: 0,
      description: '',
      cost: '',
      categories: [],
      media_id: 0,
      image_url: '',
      url: '',
      ...event,
    })
    // The address contains the id, which exists only after the event was added, so a published
    // event needs this second step. Other events keep the url they were added with.
    return added.status === 'publish'
      ? events.change(added.id, { url: `${address}/events/${added.id}/` })
      : added
  }

  if (roofing)
    for (const [days, title, description] of SAMPLE)
      addWebsiteEvent(roofing.id, {
        title,
        description,
        start: `${dateFromNow(days)} 18:00:00`,
        end: `${dateFromNow(days)} 20:00:00`,
        venue: 'Brightwater workshop',
        venue_id: 12,
        categories: ['community'],
      })

  /** Saves an uploaded image of an event in My Files. */
  const storeEventImage = ({ media_id = 0 }: Partial<EventPayload>, image: File | undefined) => {
    // Without an upload, the media id of the draft is kept, or 0 if it has none, and image_url
    // isn't touched.
    if (!image) return { media_id }
    const { id } = storedFiles.add({ content: image, title: 'Event image', origin: 'uploads' })
    return { media_id: id, image_url: `/api/files/${id}/preview` }
  }

  const PATH = '/api/website-manager/wordpress/sites/:id'
  world.on(`GET ${PATH}/events`, ({ params, query }) => {
    const { id } = getSite(params.id)
    if (!hasEventsPlugin(id)) throw refuse(409, 'This website doesn’t have an events calendar.')
    const today = dateFromNow(0)
    const isPast = query.get('scope') === 'past'
    // Compares a start such as "2030-05-10 18:00:00" with a plain date. On the same day the longer
    // text is the greater one, so today's events count as upcoming even after they have ended. The
    // comparison with isPast then keeps the requested half.
    const matches = events
      .all()
      .filter(({ site_id, start }) => site_id === id && start < today === isPast)
      .filter(({ title, description }) => matchesSearch(query, title, description))
    // Past events are shown latest first, upcoming ones soonest first.
    const { rows, pagination } = paginate(isPast ? matches.toReversed() : matches, query, 20)
    return {
      success: true,
      events: rows.map(({ site_id: _site, ...event }) => event),
      timezone,
      pagination: { ...pagination, total_pages: pagination.last_page },
    }
  })

  world.on(`POST ${PATH}/events`, ({ params, request, json }) => {
    const site = getSite(params.id, 'work')
    const order = json<{
      preview_copy: boolean
      event: { title: string; description: string }
      events_json: string
      'images[0]': File
    }>()
    // A request for a text preview is answered here and adds no event.
    if (order.preview_copy) {
      const { title = '', description = '' } = order.event ?? {}
      return { success: true, copy: { text: createSampleEventDescription(title, description) } }
    }
    // The events arrive as JSON text, and the first one is used. Missing text is read as an empty
    // object and so leads to the refusal below.
    const { events: sent } = JSON.parse(order.events_json ?? '{}') as { events?: EventPayload[] }
    const event = sent?.[0]
    if (!event?.title || !event.start) throw refuse(422, 'Each event needs a title and a start.')
    // Either an existing media id or an uploaded file satisfies the requirement.
    if (event.image_required && !event.media_id && !order['images[0]'])
      throw refuse(422, 'The image of this event is missing.')
    return runOperation({ request }, event.title, () => {
      const { venue, organizer, image_index: _index, ...facts } = event
      // The order of the spreads matters: the stored image comes last so that its id and address
      // replace those of the draft. A venue or organizer that isn't plain text is replaced by a
      // default name.
      const newEvent = addWebsiteEvent(site.id, {
        ...facts,
        venue: typeof venue === 'string' ? venue : 'Brightwater workshop',
        organizer: typeof organizer === 'string' ? organizer : site.site_name,
        ...storeEventImage(event, order['images[0]']),
      })
      return {
        response: `“${newEvent.title}” is now live on ${site.site_name}.`,
        result: { provider: { events: [newEvent] }, operation_id: `event-${newEvent.id}` },
      }
    })
  })

  world.on(`POST ${PATH}/event-image`, ({ params, request, json }) => {
    getSite(params.id, 'work')
    const {
      prompt = '',
      reference_mode: mode,
      reference_image: image,
    } = json<{
      prompt: string
      reference_mode: string
      reference_image: File
    }>()
    // Only the explicit mode 'none' does without a reference image; a missing mode requires one
    // too.
    if (mode !== 'none' && !image) throw refuse(422, 'The reference image is missing.')
    // A prompt that contains "refuse", in upper or lower case, simulates a failed generation. It
    // is reported in a normal response with success false, and no file is stored.
    if (/refuse/i.test(prompt))
      return {
        success: false,
        status: 'failed',
        error: 'This image couldn’t be generated. Try a different description.',
      }
    return runOperation({ request }, '', () => {
      // The illustration is picked by the words of the prompt. It is filed under 'outputs',
      // whereas an image uploaded with an event goes under 'uploads'.
      const { id } = storedFiles.add({
        content: new File([findIllustrationForTags(prompt)], 'event-image.webp', {
          type: 'image/webp',
        }),
        title: 'Event image',
        origin: 'outputs',
        madeFrom: [],
      })
      return { response: 'The image is in My Files.', result: { provider: { file_id: id } } }
    })
  })
  return { events, addEvent: addWebsiteEvent }
}

/**
 * Line breaks in the details become spaces, so that they stay within a single list item of the
 * Markdown text.
 */
const createSampleEventDescription = (title: string, details: string) =>
  `**${title}** is for neighbors who want to know more about the roof over their heads.\n\n## What to expect\n- ${details.replaceAll('\n', ' ')}\n- Coffee, and time for your questions\n\nCome by, and bring a photo of your roof.`

const WORKSHOP = 'Slate, copper, and the people who work with them.'

/**
 * Each entry gives the days from today, negative for the past. The generated workshops lie 28 days
 * apart, from 68 to 824 days ago. With the two other past entries that makes 30 past events, more
 * than one page of 20. The order here doesn't matter, as the table sorts by start.
 */
const SAMPLE: [days: number, title: string, description: string][] = [
  ...Array.from({ length: 28 }, (_, month): [number, string, string] => [
    -68 - 28 * month,
    'Open workshop',
    WORKSHOP,
  ]),
  [-40, 'Gutter day', 'We’ll show you how to clean gutters safely.'],
  [-12, 'Open workshop', WORKSHOP],
  [9, 'Storm season evening', 'What to check after a storm and who to call.'],
  [23, 'Open workshop', WORKSHOP],
]

/*
 * Stores the images of hosted sites, accepts uploads and serves the files under `/uploads/`.
 * Samples, uploads and other features all add images through `addWebsiteImage`, which gives each
 * one its address. Answers about images pass through `toImageResponse`, which removes the bytes
 * and adds a hash that a save or a deletion has to send back. The sites are also registered with
 * `media` as destinations.
 */
import { createHash } from 'node:crypto'
import { PHOTO } from '../../company/photo.ts'
import { dateFromNow } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import media from '../creatives/media.ts'
import { getSampleIllustration } from '../creatives/pictures.ts'
import hostedSites from './hostedSites.ts'
import hostedWorkspace, {
  getSearchResultsPage,
  throwIfContentChanged,
  getCurrentSiteTime,
} from './hostedWorkspace.ts'

/** An image that is stored on a hosted site. */
interface SiteImage {
  id: number
  original_name: string
  url_path: string
  alt_text: string
  mime_type: string
  size_bytes: number
  width: number | null
  height: number | null
  created_at: string
  bytes: Buffer
}

export default function hostedMedia(world: World) {
  const { registerSection, registerChange } = world.use(hostedWorkspace)
  const images = world.table<SiteImage>({ item: 'image' })

  // `extraFields` is spread last, so callers can replace defaults such as the empty `alt_text` or
  // the current time.
  function addWebsiteImage(
    name: string,
    mime_type: string,
    bytes: Buffer,
    extraFields: Partial<SiteImage> = {},
  ) {
    const image = images.add({
      original_name: name,
      alt_text: '',
      mime_type,
      size_bytes: bytes.length,
      width: null,
      height: null,
      created_at: getCurrentSiteTime(),
      bytes,
      ...extraFields,
    })
    // The address contains the id, which exists only once the image has been added. Image 12 named
    // `my roof.jpg` gets `/uploads/12-my%20roof.jpg`.
    return images.change(image.id, { url_path: `/uploads/${image.id}-${encodeURIComponent(name)}` })
  }
  for (const [days, name, alt_text, bytes, width, height] of SAMPLE)
    addWebsiteImage(name, name.endsWith('png') ? 'image/png' : 'image/webp', bytes, {
      alt_text,
      width,
      height,
      created_at: `${dateFromNow(-days)} 09:00:00`,
    })

  // The hash covers only the alternative text, because that is the only field `media.save`
  // changes.
  const toImageResponse = ({ bytes: _bytes, ...image }: SiteImage) => ({
    ...image,
    content_hash: hashText(image.alt_text),
    file_available: true,
  })

  registerSection('media', ({ query }) => {
    const { items, ...page } = getSearchResultsPage(
      images.all(),
      query,
      ({ original_name }) => original_name,
    )
    return { ...page, items: items.map(toImageResponse) }
  })
  registerChange<{ base64: string; title: string; alt_text: string }>('media.create', (values) => {
    const { base64 = '', title = 'image.png', alt_text = '' } = values
    // Node skips characters that aren't valid base64 instead of throwing, so unusable text can end
    // up as an empty buffer. The next line catches that.
    const bytes = Buffer.from(base64, 'base64')
    if (bytes.length === 0) throw refuse(422, 'The image is empty.')
    // The content decides the type, not the name. Latin-1 turns each byte into exactly one
    // character, whereas UTF-8 would garble bytes such as 0x89 and 0xff.
    const kind = KINDS.find(({ begin }) => bytes.toString('latin1', 0, 4).startsWith(begin))
    if (!kind) throw refuse(422, 'Use a PNG, JPG or WebP image.')
    return { record: toImageResponse(addWebsiteImage(title, kind.type, bytes, { alt_text })) }
  })
  registerChange<{ id: number; expected_hash: string; alt_text: string }>(
    'media.save',
    (values) => {
      const image = images.get(values.id)
      throwIfContentChanged(values.expected_hash, hashText(image.alt_text))
      // A missing `alt_text` clears the stored one.
      return {
        record: toImageResponse(images.change(image.id, { alt_text: values.alt_text ?? '' })),
      }
    },
  )
  registerChange<{ id: number; expected_hash: string; confirm_delete: boolean }>(
    'media.delete',
    (values) => {
      const image = images.get(values.id)
      // An outdated hash is reported before a missing confirmation. Only the boolean true
      // confirms, not the text “true”.
      throwIfContentChanged(values.expected_hash, hashText(image.alt_text))
      if (values.confirm_delete !== true)
        throw refuse(422, 'Confirm that you want to delete the image.')
      images.remove(image.id)
      return {}
    },
  )

  const sites = world.use(hostedSites)
  world
    .use(media)
    .registerDestination('site', () => sites.all().map(({ id, site_name: name }) => ({ id, name })))

  world.on('GET /uploads/:name', ({ params }) => {
    // The id is everything before the first hyphen. The name after it plays no part in the lookup,
    // so hyphens in it do no harm.
    const image = images.get(params.name.split('-')[0])
    return new Response(new Uint8Array(image.bytes), {
      headers: { 'Content-Type': image.mime_type },
    })
  })
  // Other features should use `addImage`, since the table's own `add` doesn't set an address or a
  // size.
  return { ...images, addImage: addWebsiteImage }
}

const hashText = (text: string) => createHash('md5').update(text).digest('hex')

/**
 * The first bytes of each format. Only four characters of a file are compared, so a longer `begin`
 * would never match. Three are enough for JPEG because the fourth byte varies.
 */
const KINDS = [
  { type: 'image/png', begin: '\u0089PNG' },
  { type: 'image/jpeg', begin: '\u00ff\u00d8\u00ff' },
  { type: 'image/webp', begin: 'RIFF' },
]

/**
 * Age in days, name, alternative text, bytes, width and height. `as const` keeps the types by
 * position, which the loop above relies on.
 */
const SAMPLE = [
  [
    2,
    'dunmore-hill.webp',
    'A slate roof on Dunmore Hill',
    getSampleIllustration('house'),
    600,
    400,
  ],
  [9, 'attic-after.webp', 'A dry attic after the repair', getSampleIllustration('room'), 600, 400],
  [20, 'harbor-house.png', 'The house at the harbor with its new roof', PHOTO, 64, 40],
  [41, 'waves.webp', '', getSampleIllustration('curves'), 600, 400],
] as const

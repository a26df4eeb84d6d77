/*
 * Serves images from the shared file store and creates artwork for designs. Library requests
 * narrow the stored files by type and size, then by brand kit, project or scope, and last by
 * search text. No image is really generated: a request for artwork stores an illustration that is
 * picked by the words of the prompt. The list of copy destinations starts with two kinds and grows
 * through the returned `registerDestination`. The destinations and the ids of registered files are
 * held in memory, separately for each call of `media`.
 */
import { brandAssets, type BrandKit } from '../../../src/creatives/document/brand.ts'
import { STARTER_ARTWORK } from '../../../src/creatives/document/starterArtwork.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import { paginate } from '../../world/paging.ts'
import { matchesSearch } from '../../world/search.ts'
import { refuse, type World } from '../../world/world.ts'
import companies from '../companies/companies.ts'
import files, { createVideoPosterResponse, type StoredFile } from '../files/files.ts'
import projects from '../projects/projects.ts'
import projectResources from '../projects/resources.ts'
import items from './items.ts'
import { getSampleIllustration, findIllustrationForTags } from './pictures.ts'

interface Destination {
  id: number
  name: string
}

interface ArtworkRequest {
  prompt: string
  thread_id: number
  file_id: number
}

const MB = 1024 * 1024
const ARTWORK = ['image/png', 'image/jpeg', 'image/webp', 'image/svg+xml']

/**
 * Endpoints for images in designs, videos and prototypes, and for the places that designs can be
 * copied to.
 */
export default function media(world: World) {
  const storedFiles = world.use(files)
  // Returns only the id of the new file. Negative days lie in the past, so -300 dates a file 300
  // days before today.
  const storeSampleFile = (name: string, type: string, content: BlobPart, daysFromToday: number) =>
    storedFiles.add({
      content: new File([content], name, { type }),
      origin: 'uploads',
      created_at: dateTimeFromNow(daysFromToday),
    }).id
  // `LOGO` is a constant at the end of this module, so `media` must not be called until the module
  // has finished loading.
  const pictures = {
    house: storeSampleFile(
      'harbor-street.webp',
      'image/webp',
      getSampleIllustration('house'),
      -301,
    ),
    logo: storeSampleFile('logo-brightwater.svg', 'image/svg+xml', LOGO, -300),
  }
  // The values are functions, not lists, so the records are read again on each request, and a
  // company or project that was added later shows up. Both functions rename the record's own name
  // field to `name`, the shape that destinations share.
  const destinations = new Map<string, () => Destination[]>([
    [
      'document',
      () =>
        world
          .use(companies)
          .companies.all()
          .map(({ id, company_name: name }) => ({ id, name })),
    ],
    [
      'project',
      () =>
        world
          .use(projects)
          .all()
          .map(({ id, project_name: name }) => ({ id, name })),
    ],
  ])

  world.on('GET /api/creatives/destinations', () => ({
    destinations: Object.fromEntries([...destinations].map(([kind, list]) => [kind, list()])),
  }))
  world.on('GET /api/creatives/artwork/:file/preview', ({ params }) => {
    const { content } = storedFiles.get(params.file)
    // This check is wider than the one for the library: a GIF can be previewed here, although
    // `ARTWORK` doesn't list its type.
    if (!content.type.startsWith('image/')) throw refuse(404, 'This file isn’t an image.')
    return new Response(content)
  })
  world.on('GET /api/creatives/starter-artwork/:key', ({ params }) => {
    const artwork = STARTER_ARTWORK.find(({ key }) => key === params.key)
    if (!artwork) throw refuse(404, 'This picture no longer exists.')
    return new Response(findIllustrationForTags(artwork.tags), {
      headers: { 'Content-Type': 'image/webp' },
    })
  })
  world.on('GET /api/creatives/references/:id/thumbnail', ({ params }) =>
    createVideoPosterResponse(storedFiles.get(params.id)),
  )

  // The limit is inclusive: a file of exactly 8,388,608 bytes still passes.
  const isUsableArtwork = ({ content }: { content: File }) =>
    ARTWORK.includes(content.type) && content.size <= 8 * MB
  const toArtworkResponse = ({ id, title, content }: StoredFile) => ({
    id,
    name: content.name,
    title: title || content.name,
    mime: content.type,
    size: content.size,
  })
  /**
   * Returns the ids of the files that belong to the requested brand kit or project, or null if the
   * request names neither.
   */
  const getBrandOrProjectFileIds = (query: URLSearchParams): number[] | null => {
    // A brand wins if the query names both. An empty value counts as absent, because an empty
    // string is falsy.
    const [brand, project] = [query.get('brand_id'), query.get('project_id')]
    if (brand) {
      const kit = world.use(items).get(brand).data as unknown as BrandKit
      // Assets without a file contribute an empty array, which `flatMap` removes, so the result
      // has no gaps.
      return brandAssets(kit).flatMap(({ file_id }) => file_id ?? [])
    }
    return project ? world.use(projectResources).getFileIds(Number(project)) : null
  }
  /**
   * Ids of uploaded files that were added to the artwork library. Files that the design studio has
   * created are always in the library.
   */
  const registered = new Set<number>()
  world.on('GET /api/creatives/artwork-library', ({ query }) => {
    const scope = query.get('scope')
    const own = getBrandOrProjectFileIds(query)
    const all = storedFiles.all().filter(isUsableArtwork)
    // With a brand or project, `own` alone decides and `scope` is ignored. An empty `own` array is
    // still truthy, so a brand kit without files yields no matches instead of falling back to the
    // whole library. Without either, `scope=files` lets in every usable file; otherwise a file
    // must come from the outputs or be registered.
    const matches = all.filter(
      ({ id, title, content, origin }) =>
        (own
          ? own.includes(id)
          : scope === 'files' || origin === 'outputs' || registered.has(id)) &&
        matchesSearch(query, title, content.name),
    )
    const { rows, pagination } = paginate(matches, query, 24)
    return { files: rows.map(toArtworkResponse), pages: pagination.last_page }
  })
  world.on('POST /api/creatives/artwork-library', ({ json }) => {
    const file = storedFiles.get(json<{ file_id: number }>().file_id)
    if (!isUsableArtwork(file))
      throw refuse(422, 'Choose a PNG, JPEG, WebP or SVG image up to 8 MB.')
    // Adding an id twice has no effect, so repeating the request gives the same result.
    registered.add(file.id)
    return { success: true, file: toArtworkResponse(file) }
  })

  // To try an error, enter a prompt that contains "refuse".
  world.on('POST /api/creatives/media', ({ json }) => {
    const { prompt = '', thread_id, file_id } = json<ArtworkRequest>()
    if (!thread_id) throw refuse(422, 'Open a conversation first.')
    if (!prompt.trim()) throw refuse(422, 'Describe the artwork.')
    if (/refuse/i.test(prompt))
      throw refuse(422, 'This image couldn’t be generated. Try a different description.')
    // The source file is optional. It is only recorded as the origin of the new file; the choice
    // of illustration depends on the prompt alone.
    const source = file_id ? [storedFiles.get(file_id).id] : []
    // The prompt is lowercased for the lookup only. The title keeps the user's spelling, cut to 60
    // characters.
    const file = storedFiles.add({
      content: new File([findIllustrationForTags(prompt.toLowerCase())], 'artwork.webp', {
        type: 'image/webp',
      }),
      title: prompt.slice(0, 60),
      madeFrom: source,
    })
    return {
      success: true,
      file_id: file.id,
      message: 'Your artwork is ready. It’s in My Files, too.',
    }
  })

  return {
    /** Sample image files, which other features use in their own sample data. */
    pictures,
    /**
     * Registers the records of a feature to which designs can be copied, such as campaigns:
     * `registerDestination('campaign', () => …)`.
     */
    registerDestination: (kind: string, list: () => Destination[]) =>
      void destinations.set(kind, list),
  }
}

/** File types that videos and 3D prototypes can be created from. */
export const REFERENCES = {
  types: {
    'image/png': 'image',
    'image/jpeg': 'image',
    'image/webp': 'image',
    'video/mp4': 'video',
    'video/quicktime': 'video',
    'video/webm': 'video',
    'audio/mpeg': 'audio',
    'audio/wav': 'audio',
    'audio/x-wav': 'audio',
    'audio/mp4': 'audio',
    'audio/x-m4a': 'audio',
  },
  limits: { image: 8 * MB, video: 256 * MB, audio: 16 * MB },
  max_files: 12,
}

/** The company's logo: a roof above a wave, on a colored background. */
const LOGO = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 480 240" width="480" height="240">
<rect width="480" height="240" rx="28" fill="#16324f"/>
<path d="M130 118L240 38L350 118" fill="none" stroke="#f5a623" stroke-width="22" stroke-linejoin="round" stroke-linecap="round"/>
<path d="M150 150Q195 118 240 150T330 150" fill="none" stroke="#8aa1b1" stroke-width="12" stroke-linecap="round"/>
<text x="240" y="214" text-anchor="middle" font-family="Arial" font-weight="700" font-size="46" fill="#f7f4ee">Brightwater</text>
</svg>`

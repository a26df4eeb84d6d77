/*
 * Tests the check for missing input and the generation of images against a mocked `fetch`. The
 * tests for generation look at what is sent and at the request ids: an id has to survive attempts
 * whose outcome is unclear, and has to change once an image has arrived or the service has
 * reported a final failure. Ids are kept in a store shared by the whole module, so the retry tests
 * use site ids of their own.
 */
import { afterEach, expect, test, vi } from 'vitest'
import {
  generateSiteImage,
  getMissingImageInputMessage,
  type ImageRequest,
} from './generateSiteImage.ts'
import { defaultImageOptions, readImageOptions } from './options.ts'

afterEach(() => vi.unstubAllGlobals())

/**
 * The defaults form a complete request for which no input is missing, so each test names just what
 * matters to it.
 */
const createImageRequest = (part: Partial<ImageRequest> = {}): ImageRequest => ({
  siteId: 3,
  provider: 'wordpress',
  purpose: 'post',
  context: 'Ice dams',
  options: defaultImageOptions(),
  generationMode: 'generate',
  ownImage: null,
  ...part,
})

const createStyleOptions = (image_style: string) => readImageOptions({ image_style })
const examples = readImageOptions({ image_reference_ids: [4] })
/**
 * The name, size and date of the user's image help to identify a request for retries, so the date
 * is fixed here.
 */
const photo = new File(['photo'], 'roof.png', { type: 'image/png', lastModified: 5 })

// Each row changes the complete request. Inspiration images count as an example in "inspiration"
// mode, but "edit" needs the user's own image even if some are selected.
test.each<[Partial<ImageRequest>, string | null]>([
  [{}, null],
  [{ context: ' \n' }, 'Add the article topic first, or describe your image.'],
  [{ context: '', options: createStyleOptions('A roof') }, null],
  [{ generationMode: 'edit', ownImage: photo }, 'Describe what to change and preserve.'],
  [
    { generationMode: 'edit', options: createStyleOptions('Bluer') },
    'Choose or upload a reference image first.',
  ],
  [
    { generationMode: 'edit', options: { ...examples, image_style: 'Bluer' } },
    'Choose or upload a reference image first.',
  ],
  [{ generationMode: 'inspiration' }, 'Choose or upload a reference image first.'],
  [{ generationMode: 'inspiration', options: examples }, null],
])('generating an image from %j reports the missing input: %s', (part, missing) =>
  expect(getMissingImageInputMessage(createImageRequest(part))).toBe(missing),
)

/**
 * The least that is accepted as a generated image. The file id 81 reappears in the name and date
 * of the downloaded file.
 */
const MADE = { success: true, status: 'succeeded', result: { provider: { file_id: 81 } } }

/**
 * Mocks the service. Image requests get the given responses one after the other, and each download
 * returns an image.
 */
function mockService(...responses: (() => Response | Promise<Response>)[]) {
  const requests: { address: string; id: string | null; form: FormData }[] = []
  let downloads = () => new Response(new Blob(['picture'], { type: 'image/webp' }))
  vi.stubGlobal('fetch', async (address: string, { headers, body }: RequestInit) => {
    // Answered before anything is recorded, so downloads neither appear in `requests` nor use up
    // one of the responses.
    if (address.endsWith('/download')) return downloads()
    const id = new Headers(headers).get('x-client-request-id')
    requests.push({ address, id, form: body as FormData })
    // Once the given responses are used up, each further image request succeeds.
    return responses.shift()?.() ?? Response.json(MADE)
  })
  return {
    requests,
    // Replaces the variable that the mock reads on each call, so this affects all later downloads.
    loseDownloads: () => (downloads = () => new Response('', { status: 404 })),
  }
}

test('an image request contains the kind of content and a shortened version of its text', async () => {
  const { requests } = mockService()
  // Longer than the limit of 6000 characters, so the prompt must contain exactly the first 6000.
  const context = 'x'.repeat(10_000)
  const options = { ...examples, image_style: 'Bluer' }
  await generateSiteImage(createImageRequest({ context, options }), () => {})
  await generateSiteImage(
    createImageRequest({
      provider: 'qv-sites',
      purpose: 'event',
      generationMode: 'edit',
      ownImage: photo,
      options,
    }),
    () => {},
  )
  expect(requests.map(({ address }) => address)).toEqual([
    '/api/website-manager/wordpress/sites/3/image',
    '/api/website-manager/qv-sites/3/workspace/image',
  ])
  // The cast is a simplification: `reference_image` is a file, not a string, which is why its name
  // is checked below.
  const [first, second] = requests.map(
    ({ form }) => Object.fromEntries(form) as Record<string, string>,
  )
  expect(first?.['prompt']).toBe(`For a WordPress post.\nContent context: ${'x'.repeat(6000)}`)
  expect(first?.['reference_mode']).toBe('inspiration')
  expect(second?.['prompt']).toBe('For a Quorvin Sites event.\nContent context: Ice dams')
  expect(second?.['reference_mode']).toBe('edit')
  // The options contained image 4, but editing uses just the user's own image, so the ids must be
  // sent as an empty list.
  expect(JSON.parse(second?.['image_options'] ?? '')).toMatchObject({ image_reference_ids: [] })
  expect(second?.['reference_image']).toHaveProperty('name', 'roof.png')
})

test('retrying an image request keeps its id until the image has been downloaded', async () => {
  const { requests, loseDownloads } = mockService(
    () => Promise.reject(new TypeError('Failed to fetch')),
    () => Response.json({ success: true, status: 'pending', response: 'Still drawing.' }),
    () => Response.json({ success: false, error: 'Nothing yet.' }),
    () => Response.json({ success: true, status: 'succeeded' }),
  )
  // Returns the error message instead of failing, or the file if there is one, so that each
  // attempt can be compared directly.
  const make = () =>
    generateSiteImage(createImageRequest({ siteId: 4 }), () => {}).catch(
      ({ message }: Error) => message,
    )
  expect(await make()).toMatch('could not be reached')
  expect(await make()).toBe('Still drawing.')
  expect(await make()).toBe('Nothing yet.')
  expect(await make()).toBe('No saved image reference was returned. Check My Files.')
  // The four given responses are used up, so the fifth attempt generates an image successfully and
  // fails while downloading it.
  loseDownloads()
  expect(await make()).toBe(
    'Image saved, but preview could not load. Retry to retrieve the same image.',
  )
  // Five requests were sent, all with one id.
  expect(new Set(requests.map(({ id }) => id)).size).toBe(1)

  // Starts with an empty list of requests and working downloads. The first attempt still sends the
  // old id and gets the image, which releases the id, so the second one needs a new id.
  const newService = mockService()
  expect(await make()).toMatchObject({ name: 'website-81.webp', lastModified: 81 })
  await make()
  expect(newService.requests[0]?.id).toBe(requests[0]?.id)
  expect(newService.requests[1]?.id).not.toBe(requests[0]?.id)
})

test('if the service says that generating an image has failed, the next attempt gets a new request ID, whatever the status code was', async () => {
  const failed = { success: false, status: 'failed', error: 'Try other words.' }
  const { requests } = mockService(
    () => Response.json(failed),
    () => Response.json(failed, { status: 502 }),
  )
  const make = () =>
    generateSiteImage(createImageRequest({ siteId: 5 }), () => {}).catch(
      ({ message }: Error) => message,
    )
  // The array's elements are evaluated in order, so the second attempt starts after the first has
  // failed. One failure comes with status 200, the other with 502.
  expect([await make(), await make()]).toEqual(['Try other words.', 'Try other words.'])
  // This attempt succeeds, but its id counts too: two failures and one success must give three
  // different ids.
  await make()
  expect(new Set(requests.map(({ id }) => id)).size).toBe(3)
})

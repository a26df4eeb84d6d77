/*
 * Runs `makeImage` against a stubbed `fetch` and checks what it sends, which file or error message
 * comes back, and when a request id is reused. `order` supplies a complete order, so a case names
 * only what differs, and `service` queues answers and records the image requests. Request ids
 * outlive a single call, so the tests that count them use website ids of their own.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { makeImage, missingIn, type ImageOrder } from './makeImage.ts'
import { defaultImageOptions, readImageOptions } from './options.ts'

afterEach(() => vi.unstubAllGlobals())

const order = (part: Partial<ImageOrder> = {}): ImageOrder => ({
  siteId: 3,
  provider: 'wordpress',
  purpose: 'post',
  context: 'Ice dams',
  options: defaultImageOptions(),
  how: 'generate',
  reference: null,
  ...part,
})

const style = (image_style: string) => readImageOptions({ image_style })
const examples = readImageOptions({ image_reference_ids: [4] })
/**
 * Name, size and modification time of the reference are part of what identifies a repeated
 * request.
 */
const photo = new File(['photo'], 'roof.png', { type: 'image/png', lastModified: 5 })

// A context of only white space counts as empty, but a description can replace it. Stored example
// images are enough for inspiration, while editing needs the user's own file.
test.each<[Partial<ImageOrder>, string | null]>([
  [{}, null],
  [{ context: ' \n' }, 'Add the article topic first, or describe your image.'],
  [{ context: '', options: style('A roof') }, null],
  [{ how: 'edit', reference: photo }, 'Describe what to change and preserve.'],
  [{ how: 'edit', options: style('Bluer') }, 'Choose or upload a reference image first.'],
  [
    { how: 'edit', options: { ...examples, image_style: 'Bluer' } },
    'Choose or upload a reference image first.',
  ],
  [{ how: 'inspiration' }, 'Choose or upload a reference image first.'],
  [{ how: 'inspiration', options: examples }, null],
])('what is missing for generating the image %j: %s', (part, missing) =>
  expect(missingIn(order(part))).toBe(missing),
)

/**
 * The file id 81 reappears in the name and the modification time of the downloaded file.
 */
const MADE = { success: true, status: 'succeeded', result: { provider: { file_id: 81 } } }

/**
 * Returns the given responses to image requests one after the other, and an image for every
 * download.
 */
function service(...answers: (() => Response | Promise<Response>)[]) {
  const sent: { address: string; id: string | null; form: FormData }[] = []
  let downloads = () => new Response(new Blob(['picture'], { type: 'image/webp' }))
  vi.stubGlobal('fetch', async (address: string, { headers, body }: RequestInit) => {
    // Downloads are answered first, so that they neither use up a queued answer nor appear in
    // `sent`.
    if (address.endsWith('/download')) return downloads()
    const id = new Headers(headers).get('x-client-request-id')
    sent.push({ address, id, form: body as FormData })
    // Answers are functions, so that a rejection arises only when its request is made. Once the
    // queue is empty, each further request succeeds.
    return answers.shift()?.() ?? Response.json(MADE)
  })
  return {
    sent,
    // The stub reads this variable at every download, so the change also affects a `fetch` that is
    // already stubbed.
    loseDownloads: () => (downloads = () => new Response('', { status: 404 })),
  }
}

test('an image request contains its purpose and a shortened text', async () => {
  const { sent } = service()
  const context = 'x'.repeat(10_000)
  const options = { ...examples, image_style: 'Bluer' }
  await makeImage(order({ context, options }), () => {})
  await makeImage(
    order({ provider: 'qv-sites', purpose: 'event', how: 'edit', reference: photo, options }),
    () => {},
  )
  expect(sent.map(({ address }) => address)).toEqual([
    '/api/website-manager/wordpress/sites/3/image',
    '/api/website-manager/qv-sites/3/workspace/image',
  ])
  const [first, second] = sent.map(({ form }) => Object.fromEntries(form) as Record<string, string>)
  expect(first?.['prompt']).toBe(`For a WordPress post.\nContent context: ${'x'.repeat(6000)}`)
  // The order says "generate", but its options contain example image 4, so the mode sent is
  // "inspiration".
  expect(first?.['reference_mode']).toBe('inspiration')
  expect(second?.['prompt']).toBe('For a Quorvin Sites event.\nContent context: Ice dams')
  expect(second?.['reference_mode']).toBe('edit')
  // Editing works on the uploaded photo alone, so example image 4 is removed from the options.
  expect(JSON.parse(second?.['image_options'] ?? '')).toMatchObject({ image_reference_ids: [] })
  expect(second?.['reference_image']).toHaveProperty('name', 'roof.png')
})

test('an image request is repeated until its image has arrived, then the same input generates another one', async () => {
  // None of these four answers is a final failure: no connection, still pending, an error without
  // the status "failed", and a success without a file id. The fifth attempt gets the default
  // success but loses its download.
  const { sent, loseDownloads } = service(
    () => Promise.reject(new TypeError('Failed to fetch')),
    () => Response.json({ success: true, status: 'pending', response: 'Still drawing.' }),
    () => Response.json({ success: false, error: 'Nothing yet.' }),
    () => Response.json({ success: true, status: 'succeeded' }),
  )
  // Turns a rejection into its message, so that failed and successful attempts can be checked in
  // the same way.
  const make = () =>
    makeImage(order({ siteId: 4 }), () => {}).catch(({ message }: Error) => message)
  expect(await make()).toMatch('could not be reached')
  expect(await make()).toBe('Still drawing.')
  expect(await make()).toBe('Nothing yet.')
  expect(await make()).toBe('No saved image reference was returned. Check My Files.')
  loseDownloads()
  expect(await make()).toBe(
    'Image saved, but preview could not load. Retry to retrieve the same image.',
  )
  expect(new Set(sent.map(({ id }) => id)).size).toBe(1)

  // Installs a new stub whose downloads work again. The sixth attempt still has the old id because
  // no image had arrived, and the seventh gets a new one because the sixth delivered it.
  const again = service()
  expect(await make()).toMatchObject({ name: 'website-81.webp', lastModified: 81 })
  await make()
  expect(again.sent[0]?.id).toBe(sent[0]?.id)
  expect(again.sent[1]?.id).not.toBe(sent[0]?.id)
})

test('after a final failure, the next attempt is a new image request, whatever the status code was', async () => {
  const failed = { success: false, status: 'failed', error: 'Try other words.' }
  const { sent } = service(
    () => Response.json(failed),
    () => Response.json(failed, { status: 502 }),
  )
  const make = () =>
    makeImage(order({ siteId: 5 }), () => {}).catch(({ message }: Error) => message)
  // The array's elements are awaited in order, so the second attempt starts only after the first
  // has failed. Started together, they wouldn't show what a failure does to the next id.
  expect([await make(), await make()]).toEqual(['Try other words.', 'Try other words.'])
  await make()
  expect(new Set(sent.map(({ id }) => id)).size).toBe(3)
})

/*
 * Sends requests to the workspace of a hosted site in a fresh world. One test checks that a
 * preview carries its images as data URLs, the other that an upload accepts the JPEG variant that
 * phones write.
 */
import { randomUUID } from 'node:crypto'
import { expect, test } from 'vitest'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import hostedEditor from './hostedEditor.ts'
import hostedMedia from './hostedMedia.ts'
import hostedSites from './hostedSites.ts'

test('the preview of a hosted page includes all its images', async () => {
  const world = createWorld([hostedEditor])
  const [site] = world.use(hostedSites).all()
  const [roof, attic] = world.use(hostedMedia).all()
  // The ampersand here and the quotes in the `alt` text below have to be escaped without
  // disturbing the image tags around them.
  const section = { heading: 'Slate & moss', content_html: '', is_visible: 1 }
  // The sections cover a single image, a gallery without a single image, and settings without any
  // image.
  const record = {
    title: 'Roofs',
    sections: [
      { ...section, settings: { image_url: roof!.url_path, image_alt: '', images: [] } },
      {
        ...section,
        settings: { images: [{ url: roof!.url_path, alt: 'A "roof"' }, { url: attic!.url_path }] },
      },
      { ...section, settings: {} },
    ],
  }
  const { body } = await sendRequest(
    world,
    `POST /api/website-manager/qv-sites/${site!.id}/workspace/preview`,
    { request_id: randomUUID(), values: { record, kind: 'pages' } },
  )
  const { html } = body['data'] as { html: string }
  // Matches only addresses that begin with `data:`. An image that kept its path would be missing
  // from this list and fail the comparison.
  const pictures = [...html.matchAll(/<img src="(data:[^"]+)"/g)].map(([, data]) => data)
  const getDataUrl = ({ mime_type, bytes }: typeof roof & object) =>
    `data:${mime_type};base64,${bytes.toString('base64')}`
  // The roof appears in two sections and is expected twice, in the order of the sections.
  expect(pictures).toEqual([roof!, roof!, attic!].map(getDataUrl))
})

test('photos from phones can be uploaded to a hosted site', async () => {
  const world = createWorld([hostedMedia])
  const [site] = world.use(hostedSites).all()
  // JPEG files from phones have 0xe1 as their fourth byte. Others usually have 0xe0.
  const values = {
    title: 'roof.jpg',
    base64: Buffer.from([0xff, 0xd8, 0xff, 0xe1]).toString('base64'),
  }
  // Four bytes are enough for a file here, since `media.create` looks at the beginning and not at
  // the rest of the image.
  const sent = { request_id: 'a'.repeat(32), action: 'media.create', values }
  const path = `/api/website-manager/qv-sites/${site!.id}/workspace/change`
  expect(await sendRequest(world, `POST ${path}`, sent)).toMatchObject({ status: 200 })
})

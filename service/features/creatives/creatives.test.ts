/*
 * Runs the client code for brand kits and designs against a service inside the test process, then
 * checks both the answers and the stored rows. Tests that need the service call setUp for a world
 * of their own. Calls go through its request function into the endpoints and come back as a parsed
 * body or as a RequestError. Some tests also change the tables directly, which plays the part of a
 * second user.
 */
import sharp from 'sharp'
import { expect, test } from 'vitest'
import { loadAllPages, type CreativesRequest } from '../../../src/creatives/api.ts'
import { newBrandKit, type BrandKit } from '../../../src/creatives/document/brand.ts'
import { readBrandKit } from '../../../src/creatives/document/readBrandKit.ts'
import { readDesign, readDesignSummaries } from '../../../src/creatives/document/readDesign.ts'
import { createCreativeItemEditor } from '../../../src/creatives/items/createCreativeItemEditor.ts'
import { RequestError } from '../../../src/lib/http.ts'
import { extractFileText } from '../../company/extractFileText.ts'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld } from '../../world/world.ts'
import designs from './designs.ts'
import { readImageForSvg } from './drawing.ts'
import companyTemplates from '../companies/companyTemplates.ts'
import files from '../files/files.ts'
import items from './items.ts'
import media from './media.ts'
import reviews from './reviews.ts'

function setUp() {
  const world = createWorld([items, designs, media, reviews])
  // A json object makes this a POST with the editor version added, while null or undefined makes
  // it a GET without a body. The number must equal EDITOR_VERSION in designs.ts, or saving a
  // design is refused with status 409.
  const request = (async (path: string, json?: object | null) => {
    const sent = json && { ...json, editor_version: 7 }
    const method = sent ? 'POST' : 'GET'
    const { status, body } = await sendRequest(
      world,
      `${method} /api/creatives/${path}`,
      sent ?? undefined,
    )
    if (status >= 400) throw new RequestError(String(body['message']), 'http', status, body)
    return body
  }) as CreativesRequest
  return { world, request, kits: world.use(items), savedDesigns: world.use(designs) }
}

test('a brand kit can be created, edited by two people at the same time, and deleted', async () => {
  const { request, kits } = setUp()
  const options = { kind: 'brand', scope: '1:11', read: readBrandKit, request } as const
  const editor = createCreativeItemEditor<BrandKit>(options)
  editor.start({ ...newBrandKit(), name: 'Dunmore Parish' })
  const { id } = await editor.save()
  // Changes the stored kit while the editor still holds revision 1, so the next save has to bring
  // both changes together. Creation is revision 1, this change 2 and the merged save 3.
  kits.change(id, { data: { ...kits.get(id).data, body_font: 'Verdana' } })
  editor.change({ notes: 'Slate and ivory' })
  const saved = await editor.save()
  expect(saved).toMatchObject({
    revision: 3,
    data: { body_font: 'Verdana', notes: 'Slate and ivory' },
  })
  await editor.remove(saved)
  expect(kits.find(id)).toBeUndefined()
  editor.start({ ...newBrandKit(), name: ' ' })
  await expect(editor.save()).rejects.toThrow('Give it a name')
})

test('the sample designs are valid, and long lists of designs are paged', async () => {
  const { request, savedDesigns } = setUp()
  const [first] = savedDesigns.all()
  // With 50 designs to a page, 220 extra ones need at least five pages, so a loader that stopped
  // after the first would return too short a list.
  for (let more = 0; more < 220; more++) savedDesigns.add({ document: first!.document })
  const { designs: found } = await loadAllPages(request, 'designs', 'designs')
  const list = readDesignSummaries(found)
  expect(list).toHaveLength(savedDesigns.all().filter(({ archived }) => !archived).length)
  // The end of the list comes from the last page loaded. Equality with the raw answer shows that
  // readDesign loses nothing on the way.
  for (const { id } of list.slice(-3)) {
    const answer = await request(`designs/${id}`)
    expect(readDesign(answer)).toEqual(answer)
  }
})

test('an exported design includes its photo', async () => {
  const { world, request, savedDesigns } = setUp()
  const { id, revision } = savedDesigns
    .all()
    .find(({ document }) => document.title === 'Spring roof check')!
  const make = async (format: string) => {
    const { file_id } = await request(`designs/${id}/export`, {
      expected_revision: revision,
      format,
    })
    return world.use(files).get(file_id).content
  }
  for (const format of ['png', 'jpg', 'webp']) {
    const picture = sharp(await (await make(format)).arrayBuffer())
    expect(await picture.metadata()).toMatchObject({ width: 816, height: 1056 })
    // Without the photo, this area would have a single color.
    const { channels } = await picture.extract({ left: 0, top: 0, width: 816, height: 300 }).stats()
    // One channel that varies enough will do, since a photo need not vary in all of them. A flat
    // area has a deviation of 0.
    expect(Math.max(...channels.map(({ stdev }) => stdev))).toBeGreaterThan(20)
  }
  expect(await extractFileText(await make('docx'))).toContain('Spring roof check')
  await expect(make('psd')).rejects.toThrow('can’t create this format')
})

test('a portrait photo that a phone has saved sideways is displayed upright', async () => {
  const upright = { width: 20, height: 40 }
  const lying = { width: 40, height: 20, channels: 3, background: '#16324f' } as const
  for (const format of ['jpeg', 'webp'] as const) {
    // Orientation 6 tells viewers to turn the picture by 90 degrees, so 40 × 20 stored pixels are
    // shown as 20 × 40.
    const photo = sharp({ create: lying }).withMetadata({ orientation: 6 }).toFormat(format)
    const picture = await readImageForSvg(
      new File([new Uint8Array(await photo.toBuffer())], 'photo'),
    )
    expect(picture).toMatchObject(upright)
    const drawn = Buffer.from(picture.data_uri.split(',')[1]!, 'base64')
    // autoOrient gives the size after any orientation tag is applied. An image that was turned but
    // kept its tag would come out as 40 × 20 here.
    expect((await sharp(drawn).metadata()).autoOrient).toEqual(upright)
  }
})

test('copying a design to the company’s templates keeps its image and text', async () => {
  const { world, request, savedDesigns } = setUp()
  const design = savedDesigns.all().find(({ document }) => document.title === 'Spring roof check')!
  const { templates } = world.use(companyTemplates)
  const company = templates.all()[0]!.company_id
  await request('handoffs', {
    design_id: design.id,
    expected_revision: design.revision,
    targets: [{ destination: 'document', target_id: `${company}`, page: 0, doc_type: 'letter' }],
  })
  const { doc_type, blocks } = templates.all().at(-1)!
  expect(doc_type).toBe('letter')
  const picture = { data_uri: expect.stringMatching(/^data:image\/webp/) }
  // toMatchObject compares the lengths of arrays, so the template must have exactly these two
  // blocks.
  expect(blocks).toMatchObject([
    { config: { design: { header_graphic: picture } } },
    { body: expect.stringContaining('Spring roof check') },
  ])
})

test('the artwork library of a brand kit contains only its own files', async () => {
  const { request, kits } = setUp()
  const [logo, none] = ['Brightwater brand', 'Milton Bakery'].map(
    (name) => kits.all().find((kit) => kit.name === name)!.id,
  )
  const artworkOf = (kit: number | undefined) =>
    request(`artwork-library?scope=brand&brand_id=${kit}`, null)
  expect(await artworkOf(logo)).toMatchObject({ files: [{ name: 'logo-brightwater.svg' }] })
  // An empty array matches only an empty array, so this fails if files of another kit slip in.
  expect(await artworkOf(none)).toMatchObject({ files: [] })
})

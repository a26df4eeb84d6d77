import { afterEach, expect, test, vi } from 'vitest'
import { createStorageWithMemoryFallback } from '../../../lib/storage.ts'
import { newCreativeDocument } from '../../document/pages.ts'
import type { CreativeDesign } from '../../document/records.ts'
import { createStudioCore } from '../../panel/createStudioCore.ts'
import { refreshOpenDesign } from './refreshOpenDesign.ts'

afterEach(() => vi.unstubAllGlobals())

const flyer: CreativeDesign = {
  id: 5,
  revision: 3,
  archived: false,
  document: { ...newCreativeDocument(), title: 'Flyer' },
}

/** Opens the flyer, changes it on the service and refreshes the open design. */
async function changeAndRefreshFlyer(changes: Partial<CreativeDesign>) {
  const toast = vi.fn()
  const store = createStorageWithMemoryFallback(() => undefined)
  const studio = createStudioCore({ tabs: [], scope: '7:42', toast, draftStore: store })
  studio.design.open({ saved: flyer, section: 'Notes' })
  vi.stubGlobal('fetch', async () => Response.json({ ...flyer, ...changes }))
  expect(await refreshOpenDesign(studio, () => true)).toBe(true)
  return { design: studio.design.getState(), toast }
}

test('refreshing an open design with unchanged content only updates its revision', async () => {
  const { design, toast } = await changeAndRefreshFlyer({ revision: 4 })
  expect(design).toMatchObject({ saved: { revision: 4 }, section: 'Notes', dirty: false })
  expect(design.document).toBe(flyer.document)
  expect(toast).not.toHaveBeenCalled()
})

test('if an open design was changed elsewhere, refreshing it shows the new content and a notification', async () => {
  const { design, toast } = await changeAndRefreshFlyer({
    revision: 4,
    document: { ...flyer.document, title: 'Spring flyer' },
  })
  expect(design).toMatchObject({ document: { title: 'Spring flyer' }, dirty: false })
  expect(toast).toHaveBeenCalledWith('Updated “Spring flyer”.')
})

test('refreshing an open design closes it if it was archived', async () => {
  const { design } = await changeAndRefreshFlyer({ revision: 4, archived: true })
  expect(design.document).toBeNull()
})

import { expect, test, vi } from 'vitest'
import { createStorageWithMemoryFallback } from '../../lib/storage.ts'
import { newCreativeDocument } from '../document/pages.ts'
import { createStudioCore } from './createStudioCore.ts'
import { createStoredDraftAccess, type Tab } from './defineTab.ts'

function createTestStudio(drafts: Record<string, string> = {}) {
  const storedValues = new Map(Object.entries(drafts))
  const storage = {
    getItem: (key: string) => storedValues.get(key) ?? null,
    setItem: (key: string, text: string) => void storedValues.set(key, text),
    removeItem: (key: string) => void storedValues.delete(key),
  } as unknown as Storage
  const store = createStorageWithMemoryFallback(() => storage)
  const Content = () => null
  const tabs: Tab[] = [
    { key: 'Designs', draft: createStoredDraftAccess('designs_', store), Content },
    { key: 'Brand kits', draft: createStoredDraftAccess('kits_', store), Content },
    { key: 'Templates', Content },
  ]
  return {
    storedValues,
    studio: createStudioCore({ tabs, scope: '7:42', toast: () => {}, draftStore: store }),
  }
}

test('a draft stored in the browser counts as unsaved until its tab says otherwise, and is deleted when the user discards all changes', () => {
  const { studio, storedValues } = createTestStudio({ 'kits_7:42': '{}', 'kits_7:43': '{}' })
  expect([studio.isUnsaved('Brand kits'), studio.isUnsaved('Designs')]).toEqual([true, false])
  studio.setTabStatus('Brand kits', { busy: true })
  expect(studio.isUnsaved()).toBe(true)
  studio.setTabStatus('Brand kits', { busy: false, unsaved: false })
  expect(studio.isUnsaved()).toBe(false)
  studio.discard()
  expect([...storedValues.keys()]).toEqual(['kits_7:43'])
})

test('a running action in Designs blocks all tabs, but one in Brand kits only blocks its own tab', () => {
  const { studio } = createTestStudio()
  const getBlockedTabs = () =>
    studio.tabs.filter(({ key }) => studio.isBusy(key)).map(({ key }) => key)
  studio.setTabStatus('Brand kits', { busy: true })
  expect(getBlockedTabs()).toEqual(['Brand kits'])
  studio.setTabStatus('Designs', { busy: true })
  expect(getBlockedTabs()).toEqual(['Designs', 'Brand kits', 'Templates'])
  studio.keptTexts.write('artwork prompt', 'A slate roof in the rain')
  expect([studio.isUnsaved(), studio.keptTexts.read('artwork prompt')]).toEqual([
    false,
    'A slate roof in the rain',
  ])
  studio.discard()
  expect([studio.keptTexts.read('artwork prompt'), studio.keptTexts.getNames()]).toEqual(['', []])
})

test('discarding all work also cancels a save that is waiting for another action to end', () => {
  const { studio } = createTestStudio()
  const save = vi.fn(() => Promise.resolve(true))
  studio.setTabStatus('Brand kits', { busy: true })
  void studio.getSaveQueue('Brand kits').enqueue(save)
  studio.discard()
  studio.setTabStatus('Brand kits', { busy: false })
  expect(save).not.toHaveBeenCalled()
})

test('the Designs tab counts as unsaved while the open design has unsaved changes', () => {
  const { studio } = createTestStudio()
  const { design } = studio
  const document = newCreativeDocument()
  design.open({ saved: { id: 1, revision: 1, document } })
  expect(studio.isUnsaved()).toBe(false)
  design.change({ ...document, title: 'Flyer' })
  expect(studio.isUnsaved('Designs')).toBe(true)
  design.change({ ...document })
  expect(studio.isUnsaved()).toBe(false)
  design.open({ document })
  expect(studio.isUnsaved()).toBe(true)
  studio.discard()
  expect([studio.isUnsaved(), design.getState().document]).toEqual([false, null])
})

test('a target passed to showTab is delivered once, and only to that tab', () => {
  const { studio } = createTestStudio()
  studio.showTab('Templates', { category: 'letter' })
  expect(studio.takeTarget('Prototypes')).toBe(null)
  expect(studio.takeTarget('Templates')).toEqual({ category: 'letter' })
  expect(studio.takeTarget('Templates')).toBe(null)
  expect(studio.getState()).toMatchObject({ tab: 'Templates', visited: ['Designs', 'Templates'] })
})

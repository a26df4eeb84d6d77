import { describe, expect, test } from 'vitest'
import { RequestError } from '../../lib/http.ts'
import { createStorageWithMemoryFallback } from '../../lib/storage.ts'
import type { CreativesRequest } from '../api.ts'
import { createCreativeItemEditor } from './createCreativeItemEditor.ts'

interface Kit {
  name: string
  notes: string
  colors: string[]
  library: Record<string, unknown>
}

const blank: Kit = { name: '', notes: '', colors: [], library: {} }

/** Simulates a service that is as strict as the real one about revisions and request ids. */
function createTestEditor() {
  const items = new Map<number, { revision: number; data: object }>()
  const createdItems = new Map<unknown, { id: number; revision: number }>()
  const writes: Record<string, unknown>[] = []
  const during = { write: async () => {}, read: async () => {}, answer: async () => {} }
  const request = (async (path: string, body?: Record<string, unknown>) => {
    const id = Number(body ? body['id'] : path.split('/')[1])
    await (body ? during.write() : during.read())
    const storedItem = items.get(id)
    if (!body) {
      if (!storedItem) throw new RequestError('This item no longer exists.', 'http', 404)
      const { name } = storedItem.data as Kit
      return { id, kind: 'brand', name, ...structuredClone(storedItem) }
    }
    writes.push(body)
    const repeatedItem = createdItems.get(body['client_request_id'])
    if (repeatedItem) return repeatedItem
    if (storedItem && storedItem.revision !== body['expected_revision'])
      throw new RequestError('Someone else has changed this since you opened it.', 'http', 409)
    const answer = { id: id || items.size + 1, revision: (storedItem?.revision ?? 0) + 1 }
    items.set(answer.id, { ...answer, data: structuredClone(body['data'] as object) })
    createdItems.set(body['client_request_id'], answer)
    await during.answer()
    return answer
  }) as CreativesRequest

  const storedValues = new Map<string, string>()
  const storage = {
    getItem: (key: string) => storedValues.get(key) ?? null,
    setItem: (key: string, value: string) => void storedValues.set(key, value),
    removeItem: (key: string) => void storedValues.delete(key),
  } as unknown as Storage
  const steps: Kit[] = []
  const createEditor = () =>
    createCreativeItemEditor<Kit>({
      onSavedChange: (rebase) => void steps.splice(0, Infinity, ...steps.map(rebase)),
      kind: 'brand',
      scope: '1:2',
      read: (data) => ({ ...blank, ...data }),
      fieldsSavedTogether: [['colors', 'library.palette']],
      request,
      store: createStorageWithMemoryFallback(() => storage),
    })
  return { items, writes, during, storedValues, steps, edit: createEditor, editor: createEditor() }
}

const loseResponse = async () => {
  throw new RequestError('Quorvin could not be reached.', 'network')
}
const doNothing = async () => {}

async function openKit(data: Partial<Kit> = {}) {
  const set = createTestEditor()
  set.items.set(1, { revision: 3, data: { ...blank, name: 'Brightwater', ...data } })
  await set.editor.open(1)
  const colleague = (part: object) => {
    const { revision, data: now } = set.items.get(1)!
    set.items.set(1, { revision: revision + 1, data: { ...now, ...part } })
  }
  return { ...set, colleague, state: () => set.editor.store.getState() }
}

describe('saving an item', () => {
  test('saving an item merges the user’s changes with a colleague’s, but fields that belong together, such as two lists of colors, are taken from only one of them', async () => {
    const { editor, items, colleague, state } = await openKit({
      colors: ['#111111'],
      library: { palette: ['one'], messaging: { tone: 'dry', tagline: 'old' } },
    })
    editor.change({ notes: 'mine', colors: ['#222222'] })
    editor.change(({ library, ...kit }) => ({
      ...kit,
      library: { ...library, messaging: { tone: 'short', tagline: 'old' } },
    }))
    colleague({
      name: 'Brightwater Roofing',
      library: { palette: ['theirs'], messaging: { tone: 'dry', tagline: 'new' } },
    })
    await editor.save()
    expect(items.get(1)).toMatchObject({
      revision: 5,
      data: {
        name: 'Brightwater Roofing',
        notes: 'mine',
        colors: ['#222222'],
        library: { palette: ['one'], messaging: { tone: 'short', tagline: 'new' } },
      },
    })
    expect(state()).toMatchObject({ dirty: false, draft: { name: 'Brightwater Roofing' } })
  })

  test('saving an item updates its name, and text typed during the save stays unsaved', async () => {
    const { editor, during, state, items } = await openKit()
    editor.change({ name: 'Brightwater Roofing', notes: 'first' })
    during.write = async () => editor.change({ notes: 'first and second' })
    await editor.save()
    expect(state()).toMatchObject({
      dirty: true,
      draft: { notes: 'first and second' },
      saved: { name: 'Brightwater Roofing' },
    })
    during.write = doNothing
    await editor.save()
    expect(items.get(1)).toMatchObject({ revision: 5, data: { notes: 'first and second' } })
  })

  test('saving an item fails if a colleague saves it at the same moment, but succeeds on the second click', async () => {
    const { editor, during, colleague, state } = await openKit()
    editor.change({ notes: 'mine' })
    during.write = async () => colleague({ name: 'Other' })
    await expect(editor.save()).rejects.toThrow('Someone else')
    during.write = doNothing
    await editor.save()
    expect(state()).toMatchObject({ dirty: false, draft: { notes: 'mine', name: 'Other' } })
  })

  test('saving a new item again after a lost response creates no duplicate, even if the user has kept typing and left the page', async () => {
    const { editor, edit, items, during } = createTestEditor()
    editor.start({ ...blank, name: 'Milton Bakery' })
    during.answer = loseResponse
    await expect(editor.save()).rejects.toThrow('reached')
    editor.change({ notes: 'later' })
    during.answer = doNothing
    const later = edit()
    expect(later.recover()).toBe(true)
    await later.save()
    expect([...items.values()]).toMatchObject([
      { revision: 2, data: { name: 'Milton Bakery', notes: 'later' } },
    ])
  })

  test('saving an item again after a lost response sends nothing if the first save has worked', async () => {
    const { editor, writes, during, state } = await openKit()
    editor.change({ notes: 'mine' })
    during.answer = loseResponse
    await expect(editor.save()).rejects.toThrow('reached')
    await editor.save()
    expect(writes).toHaveLength(1)
    expect(state()).toMatchObject({ dirty: false, saved: { revision: 4 } })
  })

  test('saving an item that was deleted elsewhere fails, and saving it again recreates it', async () => {
    const { editor, items } = await openKit()
    editor.change({ notes: 'mine' })
    items.delete(1)
    await expect(editor.save()).rejects.toThrow('Save again to keep it')
    await editor.save()
    expect([...items.values()]).toMatchObject([{ revision: 1, data: { notes: 'mine' } }])
  })

  test('saving an item doesn’t affect another item that was opened in the meantime', async () => {
    const { editor, items, during, state } = await openKit()
    items.set(2, { revision: 1, data: { ...blank, name: 'Milton Bakery' } })
    editor.change({ notes: 'mine' })
    during.write = async () => {
      await editor.open(2)
    }
    await editor.save()
    expect(items.get(1)).toMatchObject({ data: { notes: 'mine' } })
    expect(state()).toMatchObject({ dirty: false, saved: { id: 2 }, draft: { notes: '' } })
  })
})

test('a save that ends after the panel was closed and reopened keeps the text typed in the reopened panel', async () => {
  const { editor, edit, storedValues, during } = await openKit()
  editor.change({ notes: 'first' })
  const later = edit()
  during.answer = async () => {
    later.recover()
    later.change({ notes: 'second' })
  }
  await editor.save()
  expect([...storedValues.values()]).toEqual([expect.stringContaining('second')])
})

test('the late response to a save doesn’t restore a draft that was discarded in the meantime', async () => {
  const { editor, storedValues, during } = await openKit()
  editor.change({ notes: 'first' })
  during.answer = async () => {
    editor.change({ notes: 'second' })
    storedValues.clear()
  }
  await editor.save()
  expect([...storedValues]).toEqual([])
  editor.start({ ...blank, notes: 'third' })
  expect([...storedValues.values()]).toEqual([expect.stringContaining('third')])
})

test('if two items are opened in quick succession, the second one is shown', async () => {
  const { editor, items, during, state } = await openKit()
  items.set(2, { revision: 1, data: blank })
  during.read = async () => {
    during.read = doNothing
    await editor.open(2)
  }
  expect(await editor.open(1)).toBe(false)
  expect(state().saved?.id).toBe(2)
})

test('refreshing the open item keeps unsaved changes', async () => {
  const { editor, colleague, state } = await openKit()
  editor.change({ notes: 'mine' })
  colleague({ name: 'Other', notes: 'theirs' })
  await editor.refresh()
  expect(state()).toMatchObject({
    dirty: true,
    draft: { name: 'Other', notes: 'mine' },
    saved: { revision: 4 },
  })
})

test('refreshing an item during a save doesn’t create unsaved changes', async () => {
  const { editor, colleague, during, state } = await openKit()
  editor.change({ notes: 'mine' })
  let refreshing: Promise<void> | undefined
  during.answer = async () => {
    colleague({ name: 'Other' })
    refreshing = editor.refresh()
    await new Promise(setImmediate)
  }
  await editor.save()
  await refreshing
  expect(state()).toMatchObject({ dirty: false, draft: { name: 'Other', notes: 'mine' } })
})

test('an unsaved draft survives a reload until it is saved or closed', async () => {
  const { editor, edit, storedValues } = await openKit()
  editor.change({ notes: 'mine' })
  const later = edit()
  expect(later.recover()).toBe(true)
  expect(later.store.getState()).toMatchObject({ dirty: true, saved: { id: 1, revision: 3 } })
  later.close()
  expect([storedValues.size, edit().recover()]).toEqual([0, false])
})

test('undoing a change after a save keeps the changes that colleagues have made', async () => {
  const { editor, colleague, steps } = await openKit({ notes: 'first' })
  steps.push(editor.store.getState().draft!)
  editor.change({ notes: 'second' })
  colleague({ name: 'Other' })
  await editor.save()
  expect(steps).toMatchObject([{ name: 'Other', notes: 'first' }])
})

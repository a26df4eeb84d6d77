/*
 * Checks how an editable list behaves when saves, deletions, reloads and typing overlap. The tests
 * build their rows on a mock service that leaves requests pending, so a test decides when each one
 * is answered or fails. Saves and deletions share the array `open`, and their index depends on the
 * order of sending. Expectations read either the displayed names, which include unsaved input, or
 * the separate `saved` and `input` of a row.
 */
import { expect, test, vi } from 'vitest'
import { replaceBrowserDialogs } from '../../../kit/page/browserDialogs.ts'
import { createEditableRows } from './createEditableRows.ts'
import { getCurrentRow, hasMatchingRow, type RowKey } from './rowState.ts'
import { hasUnsavedInput } from './unsavedInput.ts'

interface Part {
  id: number
  name: string
  price: number | null
}

const buildPart = (id: number, name: string, price: number | null = null): Part => ({
  id,
  name,
  price,
})

/** Creates a mock service whose requests stay pending until the test responds to them. */
function createMockService() {
  // Requests stay in the array after they are answered. An index therefore keeps referring to the
  // same request, and the length counts all requests sent so far.
  const open: { sent: Part; answer: (stored: Partial<Part>) => void; fail: () => void }[] = []
  const ask = (sent: Part) =>
    new Promise<Partial<Part>>((resolve, reject) => {
      open.push({ sent, answer: resolve, fail: () => reject(new Error('No luck.')) })
    })
  return { open, ask }
}

function setUpRows(first: Part[]) {
  const service = createMockService()
  const rows = createEditableRows<Part>(
    {
      // The id 0 counts as no id, so an added row is treated as new until a save returns its id.
      createBlankRow: () => buildPart(0, ''),
      validate: ({ name }) => (name.trim() ? null : 'It needs a name'),
      save: service.ask,
      remove: service.ask,
      deleteQuestion: 'Delete it?',
      numericFields: ['price'],
    },
    first,
  )
  const shown = () =>
    rows.getState().keys.map((key) => {
      const row = rows.find(key)
      return row && getCurrentRow(row).name
    })
  // Searches the saved names, so a row is still found after its name was edited, and an added row
  // has the name '' until it's saved. If several rows match, the first one in the list is
  // returned. The cast hides that the result is undefined without a match.
  const keyOf = (name: string) =>
    rows.getState().keys.find((key) => rows.find(key)?.saved.name === name) as RowKey
  return { ...service, rows, shown, keyOf }
}

test('a saved row of an editable list is updated even if other rows are sorted, deleted or edited during the request', async () => {
  replaceBrowserDialogs({ alert: () => {}, confirm: () => true, prompt: () => null })
  const { rows, open, shown, keyOf } = setUpRows([buildPart(1, 'Vent', 9), buildPart(2, 'Nail', 1)])
  const added = rows.add({ name: 'Felt' })
  const saved = rows.save(added)
  void rows.save(added)
  expect(open).toHaveLength(1)

  // Orders the saved rows as Nail (1), Vent (9), and puts Felt last because it has no id yet. The
  // pending save must still find its row afterwards, so it can't rely on positions.
  rows.sort({ by: 'price', dir: 'asc' })
  const removed = rows.remove(keyOf('Vent'))
  rows.change(added, { name: 'Felt, 30 lb' })
  rows.change(keyOf('Nail'), { name: 'Nails' })
  await vi.waitFor(() => expect(open).toHaveLength(2))
  open[1]?.answer({})
  await removed
  open[0]?.answer({ id: 7, name: 'Felt', price: 34 })
  expect(await saved).toBe(true)

  expect(shown()).toEqual(['Nails', 'Felt, 30 lb'])
  // The request contained the name "Felt", so that is the saved name now. The longer name was
  // typed later and remains unsaved input.
  expect(rows.find(added)).toMatchObject({
    saved: { id: 7, name: 'Felt', price: 34 },
    input: { name: 'Felt, 30 lb' },
  })
  void rows.save(added)
  expect(open[2]?.sent).toEqual(buildPart(7, 'Felt, 30 lb', 34))
})

test('if a row is changed and saved again during a save, the new changes are sent right after that save, but a double click saves the row only once', async () => {
  const { rows, open, keyOf } = setUpRows([buildPart(1, 'Vent', 9)])
  const vent = keyOf('Vent')
  rows.change(vent, { price: 12 })
  void rows.save(vent)
  const twice = rows.save(vent)
  open[0]?.answer({})
  expect(await twice).toBe(true)
  expect(open).toHaveLength(1)

  rows.change(vent, { price: 2 })
  void rows.save(vent)
  rows.change(vent, { price: 21 })
  const corrected = rows.save(vent)
  // This change comes after the second click, but before the waiting save is sent. That request
  // must contain the input at the time of sending, so it has the name "Ven" as well as the price
  // 21.
  rows.change(vent, { name: 'Ven' })
  open[1]?.answer({})
  await vi.waitFor(() => expect(open[2]?.sent).toEqual(buildPart(1, 'Ven', 21)))
  rows.change(vent, { name: 'Vents' })
  open[2]?.answer({})
  expect(await corrected).toBe(true)
  expect(open).toHaveLength(3)
  // The response was empty, so the saved price 21 comes from the request itself. "Vents" was typed
  // after that request was sent, and without another click it stays input.
  expect(rows.find(vent)).toMatchObject({ saved: { price: 21 }, input: { name: 'Vents' } })

  // If the first save fails, later changes wait for the next click.
  void rows.save(vent)
  rows.change(vent, { price: 30 })
  const lost = rows.save(vent)
  open[3]?.fail()
  expect(await lost).toBe(false)
  expect(open).toHaveLength(4)
})

test('a new row is listed only once after it is saved, even if the list was reloaded during the save', async () => {
  const { rows, open, shown, keyOf } = setUpRows([])
  const added = rows.add({ name: 'Felt' })
  const lost = rows.save(added)
  rows.load([buildPart(7, 'Felt'), buildPart(8, 'Slate')])
  expect(shown()).toEqual(['Felt'])
  // Although the save failed, the service has created the row. The list shows it twice until the
  // next save returns its ID.
  open[0]?.fail()
  await lost
  expect(shown()).toEqual(['Felt', 'Felt', 'Slate'])
  // Finds the copy with the id 7, because the saved name of the added row is still empty. The next
  // save returns the same id and removes this copy, so its price has to move to the remaining row.
  rows.change(keyOf('Felt'), { price: 34 })
  const saved = rows.save(added)
  open[1]?.answer({ id: 7 })
  await saved
  expect(shown()).toEqual(['Felt', 'Slate'])
  expect(rows.find(added)).toMatchObject({ saved: { id: 7 }, input: { price: 34 } })
})

test('if a new row was saved but the response was lost, the user can delete the copy that appears after reloading, and still save the row', async () => {
  replaceBrowserDialogs({ alert: () => {}, confirm: () => true, prompt: () => null })
  const { rows, open, shown, keyOf } = setUpRows([])
  const added = rows.add({ name: 'Felt' })
  const lost = rows.save(added)
  open[0]?.fail()
  await lost
  rows.load([buildPart(7, 'Felt')])
  // Deletes the reloaded copy, not the added row. The id 7 then belongs to a deleted row, so when
  // the next save returns it, the row has to be sent once more.
  const removed = rows.remove(keyOf('Felt'))
  await vi.waitFor(() => expect(open).toHaveLength(2))
  open[1]?.answer({})
  await removed
  const saved = rows.save(added)
  // The service first repeats its previous response, then creates the row for a new request.
  open[2]?.answer({ id: 7 })
  await vi.waitFor(() => expect(open).toHaveLength(4))
  open[3]?.answer({ id: 8 })
  await saved
  rows.load([buildPart(8, 'Felt')])
  expect(shown()).toEqual(['Felt'])
})

test('deleting a new row during its first save also deletes it from the service', async () => {
  replaceBrowserDialogs({ alert: () => {}, confirm: () => true, prompt: () => null })
  const { rows, open, shown } = setUpRows([])
  const key = rows.add({ name: 'Felt' })
  void rows.save(key)
  // Without an id, the row can't be deleted from the service yet. The deletion waits for the
  // response to the save and uses the id 7 from it.
  const removed = rows.remove(key)
  open[0]?.answer({ id: 7 })
  await vi.waitFor(() => expect(open[1]?.sent.id).toBe(7))
  open[1]?.answer({})
  await removed
  expect(shown()).toEqual([])
})

test('deleting a row during a save discards the changes that were waiting to be saved', async () => {
  replaceBrowserDialogs({ alert: () => {}, confirm: () => true, prompt: () => null })
  const { rows, open, keyOf } = setUpRows([buildPart(1, 'Vent', 9), buildPart(2, 'Nail', 1)])
  const saveTwiceAndRemove = (key: RowKey) => {
    rows.change(key, { price: 2 })
    void rows.save(key)
    rows.change(key, { price: 21 })
    void rows.save(key)
    return rows.remove(key)
  }
  const [vent, nail] = [keyOf('Vent'), keyOf('Nail')]
  // The saves of the price 2 become `open[0]` for Vent and `open[1]` for Nail. The deletions
  // follow as `open[2]` and `open[3]`, even though the save of Nail fails.
  const removals = [saveTwiceAndRemove(vent), saveTwiceAndRemove(nail)]
  open[0]?.answer({})
  open[1]?.fail()
  // Both delete requests are sent, but not the latest changes.
  await vi.waitFor(() => expect(open).toHaveLength(4))
  expect([vent, nail].map((key) => rows.find(key)?.removing)).toEqual([true, true])
  open[2]?.answer({})
  open[3]?.fail()
  expect(await Promise.all(removals)).toEqual([true, false])
  // The deletion failed, so the row stays. Its price 21 was never sent, but is kept as input.
  expect(rows.find(nail)).toMatchObject({
    removing: false,
    error: 'No luck.',
    input: { price: 21 },
  })
  expect(open).toHaveLength(4)
})

test('a row that can’t be saved keeps its input and shows its own error', async () => {
  const { rows, open, keyOf } = setUpRows([buildPart(1, 'Vent'), buildPart(2, 'Nail')])
  rows.change(keyOf('Vent'), { name: ' ' })
  // Validation trims the name, so a single space counts as missing.
  expect(await rows.save(keyOf('Vent'))).toBe(false)
  expect(open).toHaveLength(0)
  rows.change(keyOf('Nail'), { name: 'Nails' })
  const saved = rows.save(keyOf('Nail'))
  open[0]?.fail()
  expect(await saved).toBe(false)
  expect([...rows.getState().rows.values()].map(({ error }) => error)).toEqual([
    'It needs a name',
    'No luck.',
  ])
  expect(rows.find(keyOf('Nail'))?.input).toEqual({ name: 'Nails' })
})

test('reloading an editable list keeps unsaved input in its rows', () => {
  const { rows, shown, keyOf } = setUpRows([
    buildPart(1, 'Vent', 9),
    buildPart(2, 'Nail', 1),
    buildPart(3, 'Felt'),
  ])
  rows.add({ name: 'Tile' })
  rows.change(keyOf('Nail'), { name: 'Nails' })
  rows.change(keyOf('Felt'), { price: 34 })
  // A colleague has changed one row, deleted two and added one.
  rows.load([buildPart(2, 'Nail', 2), buildPart(4, 'Slate')])
  // Vent is gone because it had no unsaved input. Felt was deleted too, but its input keeps it in
  // the list. Tile is new, and Slate is added at the end.
  expect(shown()).toEqual(['Nails', 'Felt', 'Tile', 'Slate'])
  expect(rows.find(keyOf('Nail'))?.saved.price).toBe(2)
  rows.discardInput(keyOf('Nail'))
  // The empty saved name belongs to Tile. It was never saved, so discarding its input removes the
  // row.
  rows.discardInput(keyOf(''))
  rows.change(keyOf('Felt'), { price: null })
  expect(shown()).toEqual(['Nail', 'Felt', 'Slate'])
  expect(hasMatchingRow(rows.getState(), hasUnsavedInput)).toBe(false)
})

test('reloading an editable list also updates rows that the service lists without an ID', async () => {
  const vents = [buildPart(0, 'Vent'), buildPart(0, 'Vent')]
  const { rows, open, shown, keyOf } = setUpRows([
    ...vents,
    buildPart(0, 'Nail'),
    buildPart(0, 'Felt'),
  ])
  rows.add()
  rows.change(keyOf('Nail'), { price: 2 })
  const saved = rows.save(keyOf('Nail'))
  open[0]?.answer({ id: 7 })
  await saved
  // The service still lists no ids, and a colleague has changed another row.
  rows.load([...vents, buildPart(0, 'Nail', 2), buildPart(0, 'Felt', 34)])
  // Rows without an id are recognized by their content, so both Vents keep their place. Nail now
  // has an id that the list lacks, and the price of Felt differs. Both are therefore replaced by
  // the loaded rows, which come after the blank row.
  expect(shown()).toEqual(['Vent', 'Vent', '', 'Nail', 'Felt'])
  expect(rows.find(keyOf('Felt'))?.saved.price).toBe(34)
})

test('if the user has changed a price back to its saved value, reloading the list shows a colleague’s new price', () => {
  const { rows, keyOf } = setUpRows([buildPart(1, 'Nail', 1)])
  const nail = keyOf('Nail')
  rows.change(nail, { price: 3 })
  // Input that equals the saved value is dropped. Otherwise, the 1 would remain as input and hide
  // the loaded price 5.
  rows.change(nail, { price: 1 })
  rows.load([buildPart(1, 'Nail', 5)])
  expect(rows.find(nail)).toMatchObject({ saved: { price: 5 }, input: {} })
})

// The prices 10 and 9 reveal whether numbers are compared, because as text "10" would come before
// "9". Felt has no price and counts as the lowest.
test.each([
  ['price', 'asc', ['Felt', 'Nail', 'Vent', 'Tile']],
  ['price', 'desc', ['Vent', 'Nail', 'Felt', 'Tile']],
  ['name', 'asc', ['Felt', 'Nail', 'Vent', 'Tile']],
] as const)('sorting an editable list by %s (%s) puts unsaved new rows last', (by, dir, order) => {
  const { rows, shown } = setUpRows([
    buildPart(1, 'Vent', 10),
    buildPart(2, 'Nail', 9),
    buildPart(3, 'Felt'),
  ])
  // Added at the top, so that it only ends up last if sorting moves it there.
  rows.add({ name: 'Tile' }, 'first')
  rows.sort({ by, dir })
  expect(shown()).toEqual(order)
})

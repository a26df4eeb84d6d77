import { expect, test } from 'vitest'
import { createSaveQueue } from './saveQueue.ts'

/** Simulates a form that saves while other work may be running. Each save waits for `answer`. */
function createTestQueue() {
  let isBusy = false
  let latestInput = ''
  const sent: string[] = []
  const answers: ((hasWorked: boolean) => void)[] = []
  const saveQueue = createSaveQueue(() => isBusy)
  return {
    sent,
    save(text: string) {
      latestInput = text
      void saveQueue.enqueue(() => {
        sent.push(latestInput)
        return new Promise((answer) => answers.push(answer))
      })
    },
    async answer(hasWorked = true) {
      answers.shift()?.(hasWorked)
      await saveQueue.getPendingSaves()
    },
    setBusy(isSo: boolean) {
      isBusy = isSo
      saveQueue.resume()
    },
  }
}

test('if the user clicks Save during another action, the latest input is saved after that action', async () => {
  const { save, answer, setBusy, sent } = createTestQueue()
  setBusy(true)
  save('Slate')
  save('Slate roof')
  expect(sent).toEqual([])
  setBusy(false)
  await expect.poll(() => sent).toEqual(['Slate roof'])
  save('Slate roof, 40 m²')
  setBusy(false)
  expect(sent).toHaveLength(1)
  void answer()
  await expect.poll(() => sent).toEqual(['Slate roof', 'Slate roof, 40 m²'])
  await answer()
})

test('if a save fails, a second save that was waiting for it is discarded', async () => {
  const { save, answer, sent } = createTestQueue()
  save('Slate')
  save('Slate roof')
  await answer(false)
  expect(sent).toEqual(['Slate'])
  save('Slate roof')
  expect(sent).toEqual(['Slate', 'Slate roof'])
})

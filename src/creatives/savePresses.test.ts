import { expect, test } from 'vitest'
import { createSavePresses } from './savePresses.ts'

/** Types and saves at a desk where something else may be at work, and each save waits for its answer. */
function setUp() {
  let isBusy = false
  let typed = ''
  const sent: string[] = []
  const answers: ((hasWorked: boolean) => void)[] = []
  const presses = createSavePresses(() => isBusy)
  return {
    sent,
    save(text: string) {
      typed = text
      void presses.press(() => {
        sent.push(typed)
        return new Promise((answer) => answers.push(answer))
      })
    },
    async answer(hasWorked = true) {
      answers.shift()?.(hasWorked)
      await presses.running()
    },
    setBusy(isSo: boolean) {
      isBusy = isSo
      presses.goOn()
    },
  }
}

test('one press is remembered, whatever is at work, and saves what stands there by then', async () => {
  const { save, answer, setBusy, sent } = setUp()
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

test('after a save that has failed the next press is the user’s', async () => {
  const { save, answer, sent } = setUp()
  save('Slate')
  save('Slate roof')
  await answer(false)
  expect(sent).toEqual(['Slate'])
  save('Slate roof')
  expect(sent).toEqual(['Slate', 'Slate roof'])
})

import { confirmAction } from '../../../kit/ui/index.ts'
import { write } from '../requests.ts'
import type { PersonContacts } from '../results/contacts.ts'
import { useMarketPanel } from '../useMarket.ts'
import {
  lookUpContactDetails,
  getContactLookupConfirmationText,
  getPersonKey,
  readCheck,
  type Check,
} from './people.ts'
import type { BusinessState } from './useBusinessActions.ts'

/**
 * Returns a function that looks up the contact details of the selected people, one person at a
 * time. It stops when the panel closes.
 */
export function useContactLookup(state: BusinessState, onChecked: (key: string) => void) {
  const market = useMarketPanel()
  return (selected: readonly PersonContacts[], check: Check) => {
    const people = selected.map(({ person }) => person)
    if (state.runner.busy || !confirmAction(getContactLookupConfirmationText(people.length, check)))
      return undefined
    const closeSignal = market.getCloseSignal()
    return state.runner.run('batch', async () => {
      await lookUpContactDetails(people, check, {
        send: (_, body) =>
          write.add(`${state.resultUrl}/apollo-reveal`, body, { idIn: 'body', read: readCheck }),
        showProgress: (text, isError) => state.runner.setMessage('batch', text, isError),
        showResult: (person, text, isError) =>
          state.runner.setMessage(`person:${getPersonKey(person)}`, text, isError),
        onChecked: (person) => onChecked(getPersonKey(person)),
        isClosed: () => closeSignal.aborted,
      })
      if (closeSignal.aborted) return
      const isReloaded = await state.reload()
      state.runner.setMessage(
        'refresh',
        isReloaded
          ? null
          : 'Saved results could not refresh. Reopen this list before submitting another check.',
        true,
      )
    })
  }
}

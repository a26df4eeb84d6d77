/*
 * Asks the user to confirm a lookup, runs it as the one running action of the business, and
 * reloads the list afterwards. Progress, results per person and a failed reload go to separate
 * message keys of the runner, so none of them overwrites another.
 */
import { confirmAction } from '../../../kit/ui/index.ts'
import type { Person } from '../records.ts'
import { idempotentRequest } from '../client.ts'
import type { PersonContacts } from '../results/contactDetail.ts'
import { useMarket } from '../useMarket.ts'
import {
  lookUpContactDetails,
  getContactLookupConfirmationText,
  readContactLookupResponse,
  type ContactLookupOption,
} from './contactLookup.ts'
import { getPersonKey } from './people.ts'
import type { BusinessActions } from './useBusinessActions.ts'

/**
 * Returns a function that looks up the contact details of the selected people, one person at a
 * time. It stops when the panel closes.
 */
export function useContactLookup(
  { runner, resultUrl, reload }: BusinessActions,
  onLookedUp: (person: Person) => void,
) {
  const market = useMarket()
  return async (selected: readonly PersonContacts[], option: ContactLookupOption) => {
    // Checking `busy` first avoids asking for confirmation of a lookup that `run` would refuse
    // anyway.
    if (runner.busy || !confirmAction(getContactLookupConfirmationText(selected.length, option)))
      return
    const people = selected.map(({ person }) => person)
    const closeSignal = market.getCloseSignal()
    // Without a `messageKey`, `run` stores no message if this throws. The reload below is then
    // skipped, too.
    await runner.run({ name: 'look-up-contacts' }, async () => {
      await lookUpContactDetails(people, option, {
        send: (body) =>
          idempotentRequest.create(`${resultUrl}/apollo-reveal`, body, {
            requestIdIn: 'body',
            read: readContactLookupResponse,
          }),
        // The progress appears below the list of people, and results next to each person.
        showProgress: (text, options) => runner.setMessage('contact-lookup-status', text, options),
        showPersonStatus: (person, text, options) =>
          runner.setMessage(`person:${getPersonKey(person)}`, text, options),
        onLookedUp,
        isClosed: () => closeSignal.aborted,
      })
      // If the panel has closed in the meantime, the list isn't reloaded and an earlier reload
      // error stays as it is.
      if (closeSignal.aborted) return
      const isReloaded = await reload()
      if (isReloaded) runner.setMessage('contact-lookup-reload-error', null)
      else runner.setMessage('contact-lookup-reload-error', NOT_RELOADED, { isError: true })
    })
  }
}

const NOT_RELOADED =
  'Saved results could not refresh. Reopen this list before submitting another check.'

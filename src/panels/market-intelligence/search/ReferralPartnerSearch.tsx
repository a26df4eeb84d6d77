/*
 * Combines a partner type and a place into a search text, and runs it with the same
 * `market.search` as the local business search. The entered values are kept in the market store
 * under `partners`. The service is required but isn't part of the search text; it's only used in
 * the question that `onAsk` receives when the user wants help with choosing partners.
 */
import { Button, HelpTrigger, SelectField, TextField, Toolbar } from '../../../kit/ui/index.ts'
import { useMarketState, useMarket, useSearchTabState } from '../useMarket.ts'
import { PARTNERS } from './choices.ts'

/** Form that searches for businesses that could refer customers to the user. */
export function ReferralPartnerSearch({ onAsk }: { onAsk: (text: string) => void }) {
  const market = useMarket()
  const searching = useSearchTabState((searchTab) => searchTab.searching)
  const form = useMarketState(({ partners }) => partners)
  // Shared by the text fields. The select has its own props, because a maximum length makes no
  // sense there.
  const getPartnerFieldProps = (name: keyof typeof form) => ({
    value: form[name],
    onChange: (value: string) => market.changePartnerForm({ [name]: value }),
    maxLength: 120,
  })
  const service = form.service.trim()
  const location = form.location.trim()
  // 'custom' is only a marker and must not get into the search text, so the user's own text
  // replaces it. As long as that text is blank, `partner` is empty and the search button is
  // disabled, but the user can still ask for help.
  const partner = form.partner === 'custom' ? form.custom.trim() : form.partner
  return (
    <form
      className="qv-market-directory"
      aria-label="Referral partner search"
      onSubmit={(event) => {
        event.preventDefault()
        // For example, searches for "home inspectors in Portland, Oregon". If the search succeeds,
        // this text also becomes the query of the tab. Blank fields aren't checked here: the
        // disabled submit button keeps the browser from submitting the form, also with Enter.
        if (!searching) void market.search(`${partner} in ${location}`)
      }}
    >
      <TextField
        label="Your service"
        placeholder="e.g. Roofing, electrical, dental"
        {...getPartnerFieldProps('service')}
      />
      <TextField
        label="Target location"
        placeholder="City and state, or service region"
        {...getPartnerFieldProps('location')}
      />
      <SelectField
        label="Partners to find"
        value={form.partner}
        onChange={(value) => market.changePartnerForm({ partner: value })}
        options={PARTNERS}
      />
      {form.partner === 'custom' && (
        <TextField
          label="Business type"
          placeholder="e.g. landscape designers"
          {...getPartnerFieldProps('custom')}
        />
      )}
      <Toolbar className="qv-field-wide">
        <Button
          type="submit"
          tone="primary"
          icon="search"
          busy={searching}
          disabled={!service || !location || !partner}
        >
          {searching ? 'Searching…' : 'Find referral partners'}
        </Button>
        <Button
          disabled={!service || !location}
          onClick={() =>
            onAsk(
              `Suggest useful referral partner categories for my ${service} business serving ${location}. Help me choose a category for Market Intelligence → Find Leads → Find referral partners. Do not run a search or send outreach yet.`,
            )
          }
        >
          Help me choose partners
        </Button>
        <HelpTrigger title="How referral research works">
          <p>
            This runs the usual business search for the partners and place that you choose. Save
            results to research, then use Save / review updates to add selected businesses or people
            to Lead Tracker and Contacts. These are possible partners—not verified job openings or
            customers asking for quotes.
          </p>
        </HelpTrigger>
      </Toolbar>
    </form>
  )
}

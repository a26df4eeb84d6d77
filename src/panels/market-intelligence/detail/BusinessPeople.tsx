import { useEffect } from 'react'
import { useIncrementallyRenderedList, useSelection } from '../../../kit/data/index.ts'
import { Badge, Button, HelpTrigger, LoadMoreAtListEnd, Toolbar } from '../../../kit/ui/index.ts'
import { getTeamMembersWithContacts } from '../results/contacts.ts'
import { ContactLookupNotices } from '../runs/ResearchRunNotices.tsx'
import { useMarketState, useMarket } from '../useMarket.ts'
import { CONTACT_LOOKUP_OPTIONS, MAX_LOOKUPS, type ContactLookupOption } from './contactLookup.ts'
import { getPersonKey } from './people.ts'
import { ActionResultMessage } from './ActionResultMessage.tsx'
import { BusinessPeopleSearch } from './BusinessPeopleSearch.tsx'
import { PersonEntry } from './PersonEntry.tsx'
import { useContactLookup } from './useContactLookup.ts'
import type { BusinessActions } from './useBusinessActions.ts'

interface PeopleProps {
  businessActions: BusinessActions
  isForLeads: boolean
  /** False while the section that contains the people is collapsed. */
  isVisible: boolean
  /** Opens the options for saving people as contacts. */
  onOpenSavePreview: () => void
}

/** Lists the people who work at a business, and looks up their contact details. */
export function BusinessPeople(props: PeopleProps) {
  const { businessActions, isForLeads, isVisible, onOpenSavePreview } = props
  const { business, isPhone, runner } = businessActions
  const people = getTeamMembersWithContacts(business)
  const renderedPeople = useIncrementallyRenderedList(people, business.id)
  const selection = useSelection<string>()
  const selectedPeople = people.filter(({ person }) => selection.has(getPersonKey(person)))
  const lookUpContacts = useContactLookup(businessActions, (person) =>
    selection.remove([getPersonKey(person)]),
  )
  const businessId = Number(business.id)
  useReportPeopleVisible(businessId, isVisible)
  return (
    <section className="qv-market-people" aria-label={`People linked to ${business.name}`}>
      <header>
        {/* Hide this heading on phones, where the heading of the surrounding section already
            contains the number of people. */}
        {!isPhone && <h4>People · {people.length}</h4>}
        <HelpTrigger title="How people search works">
          <p>
            Search a business directory for additional people associated with this company. New
            names join this research list; existing matches are kept. The search group applies to
            the directory search, not the people already listed.
          </p>
          <p>
            To look up email addresses or phone numbers, select people below and choose Check email
            or Email + phone. Save to Contacts adds reviewed people to your Contact Manager.
          </p>
          <p>
            Directory results may include former staff or partially hidden names. Review each
            person’s identity before using their details.
          </p>
        </HelpTrigger>
        <BusinessPeopleSearch businessActions={businessActions} />
      </header>
      {isPhone && (
        <Toolbar>
          <Button size="small" icon="save" disabled={runner.busy} onClick={onOpenSavePreview}>
            {isForLeads ? 'Save contact or link to lead…' : 'Save to Contacts…'}
          </Button>
          {Number(business.saved_contact_count) > 0 && (
            <Badge tone="success">{business.saved_contact_count} saved</Badge>
          )}
        </Toolbar>
      )}
      <ActionResultMessage runner={runner} messageKey="search-people" />
      <ul className="qv-market-people-list">
        {renderedPeople.items.map((entry, index) => {
          const key = getPersonKey(entry.person)
          const isSelected = selection.has(key)
          return (
            <PersonEntry
              key={`${key} ${index}`}
              businessActions={businessActions}
              entry={entry}
              isSelected={isSelected}
              isLimitReached={selectedPeople.length >= MAX_LOOKUPS && !isSelected}
              onToggle={() => selection.toggle(key)}
              onOpenSavePreview={onOpenSavePreview}
            />
          )
        })}
      </ul>
      <LoadMoreAtListEnd list={renderedPeople} />
      {people.length > 0 && (
        <ContactLookupToolbar
          count={selectedPeople.length}
          disabled={runner.busy}
          onLookUp={(option) => void lookUpContacts(selectedPeople, option)}
        />
      )}
      {/* The progress and result of looking up contact details, and a failed reload after it */}
      <ActionResultMessage runner={runner} messageKey="contact-lookup-status" />
      <ActionResultMessage runner={runner} messageKey="contact-lookup-reload-error" />
      <ContactLookupNotices businessId={businessId} />
    </section>
  )
}

/**
 * Tells the market panel that the people of this business are displayed. It then hides the notices
 * about their contact lookups above the list, because `ContactLookupNotices` shows them here.
 */
function useReportPeopleVisible(businessId: number, isVisible: boolean) {
  const market = useMarket()
  useEffect(() => {
    if (!isVisible) return undefined
    market.setPeopleVisible(businessId, true)
    return () => market.setPeopleVisible(businessId, false)
  }, [market, businessId, isVisible])
}

interface LookupToolbarProps {
  /** Number of selected people. */
  count: number
  disabled: boolean
  onLookUp: (option: ContactLookupOption) => void
}

function ContactLookupToolbar({ count, disabled, onLookUp }: LookupToolbarProps) {
  const hasBroaderLookup = useMarketState((state) => state.hasBroaderLookup)
  return (
    <Toolbar>
      <small role="status">
        {count > 0
          ? `${count} selected`
          : `Select 1–${MAX_LOOKUPS} people to look up their details`}
      </small>
      {CONTACT_LOOKUP_OPTIONS.filter(({ broader }) => !broader || hasBroaderLookup).map(
        (option) => (
          <Button
            key={option.label}
            size="small"
            disabled={disabled || count === 0}
            onClick={() => onLookUp(option)}
          >
            {option.label}
          </Button>
        ),
      )}
    </Toolbar>
  )
}

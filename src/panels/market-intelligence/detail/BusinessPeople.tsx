import { useEffect, useState } from 'react'
import { useIncrementallyRenderedList, useSelection } from '../../../kit/data/index.ts'
import { AnimatedDetails } from '../../../kit/motion/index.ts'
import {
  Badge,
  Button,
  confirmAction,
  HelpTrigger,
  LoadMoreAtListEnd,
  Section,
  Select,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { record, text } from '../../../lib/read.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import type { ProviderReview } from '../records.ts'
import { write } from '../requests.ts'
import { ContactLinks } from '../results/ContactLinks.tsx'
import { groupBusinessContacts, type PersonContacts } from '../results/contacts.ts'
import { WebLink } from '../results/WebLink.tsx'
import { ContactLookupNotices } from '../runs/ResearchRunNotices.tsx'
import { useMarketState, useMarketPanel } from '../useMarket.ts'
import {
  lookUpContactDetails,
  getContactLookupConfirmationText,
  CHECKS,
  removeSupportHints,
  getEmailLookupStatus,
  shouldShowMatchReview,
  MAX_CHECKED,
  getPersonKey,
  getPhoneLookupStatus,
  readCheck,
  readPeopleSearch,
  summarizePeopleSearch,
  getSourceUrls,
  type Check,
} from './people.ts'
import { ProviderContactMatch } from './ProviderContactMatch.tsx'
import { ActionResultMessage } from './ActionResultMessage.tsx'
import type { BusinessState } from './useBusinessActions.ts'

interface PeopleProps {
  state: BusinessState
  isForLeads: boolean
  /** False while the section that contains the people is collapsed. */
  isVisible: boolean
  /** Opens the options for saving people as contacts. */
  onSave: () => void
}

/** Lists the people who work at a business, and looks up their contact details. */
export function BusinessPeople({ state, isForLeads, isVisible, onSave }: PeopleProps) {
  const { business, isPhone, busy } = state
  const { people } = groupBusinessContacts(business, false)
  const renderedPeople = useIncrementallyRenderedList(people, business.id)
  const selection = useSelection<string>()
  const selectedPeople = people.filter(({ person }) => selection.has(getPersonKey(person)))
  const runCheck = useContactLookup(state, (key) => selection.remove([key]))
  useHideNoticesWhilePeopleVisible(Number(business.id), isVisible)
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
        <BusinessPeopleSearch state={state} />
      </header>
      {isPhone && (
        <Toolbar>
          <Button size="small" icon="save" disabled={busy} onClick={onSave}>
            {isForLeads ? 'Save contact or link to lead…' : 'Save to Contacts…'}
          </Button>
          {Number(business.saved_contact_count) > 0 && (
            <Badge tone="success">{business.saved_contact_count} saved</Badge>
          )}
        </Toolbar>
      )}
      <ActionResultMessage state={state} messageKey="people" />
      <ul className="qv-market-people-list">
        {renderedPeople.items.map((entry, index) => {
          const key = getPersonKey(entry.person)
          const isSelected = selection.has(key)
          return (
            <PersonEntry
              key={`${key} ${index}`}
              state={state}
              entry={entry}
              isSelected={isSelected}
              isLimitReached={selectedPeople.length >= MAX_CHECKED && !isSelected}
              onToggle={() => selection.toggle(key)}
              onSave={onSave}
            />
          )
        })}
      </ul>
      <LoadMoreAtListEnd list={renderedPeople} />
      {people.length > 0 && (
        <ContactLookupToolbar
          count={selectedPeople.length}
          state={state}
          onCheck={(kind) => void runCheck(selectedPeople, kind)}
        />
      )}
      <ActionResultMessage state={state} messageKey="batch" />
      <ActionResultMessage state={state} messageKey="refresh" />
      <ContactLookupNotices resultId={Number(business.id)} />
    </section>
  )
}

/**
 * While the people of this business are displayed, hides the notices about their contact lookups
 * above the list of businesses. The results then appear next to the people instead.
 */
function useHideNoticesWhilePeopleVisible(businessId: number, isVisible: boolean) {
  const market = useMarketPanel()
  useEffect(() => {
    if (!isVisible) return undefined
    market.setPeopleVisible(businessId, true)
    return () => market.setPeopleVisible(businessId, false)
  }, [market, businessId, isVisible])
}

function BusinessPeopleSearch({ state }: { state: BusinessState }) {
  const { business, busy, doing } = state
  const [group, setGroup] = useState('staff')
  const [searchProgress, setSearchProgress] = useState({ page: 0, hasMore: true })
  const searchPeople = (page: number) =>
    state.runWithMessage('people', 'people', async () => {
      const body = { page, decision_makers: group === 'decision' }
      const response = await write.add(`${state.resultUrl}/people`, body, {
        read: readPeopleSearch,
      })
      const hasMore = Boolean(response.has_more)
      setSearchProgress({ page: response.page ?? page, hasMore })
      const summary = summarizePeopleSearch(response)
      if (await state.reload())
        state.announceMessage(
          'people',
          `${summary}${hasMore ? ' More results are available on the next page.' : ''}`,
        )
      else state.setMessage('people', `${summary} ${NOT_REFRESHED}`, true)
    })
  if (!business.website)
    return <small>A company website is needed to search its directory profiles.</small>
  return (
    <Toolbar>
      <Select
        aria-label="People scope"
        value={group}
        disabled={busy}
        onChange={(next) => {
          setGroup(next)
          setSearchProgress({ page: 0, hasMore: true })
          state.setMessage('people', null)
        }}
        options={[
          { value: 'staff', label: 'All staff' },
          { value: 'decision', label: 'Decision makers' },
        ]}
      />
      <Button
        size="small"
        icon="search"
        busy={doing === 'people'}
        disabled={busy}
        onClick={() => void searchPeople(1)}
      >
        {doing === 'people'
          ? 'Searching directory…'
          : searchProgress.page > 0
            ? 'Search again'
            : 'Search for more people'}
      </Button>
      {searchProgress.page > 0 && searchProgress.hasMore && (
        <Button
          size="small"
          disabled={busy}
          onClick={() => void searchPeople(searchProgress.page + 1)}
        >
          Search next page
        </Button>
      )}
    </Toolbar>
  )
}

const NOT_REFRESHED =
  'The saved list could not refresh. Reopen this research list to see it; do not repeat the search just to refresh the screen.'

interface LookupToolbarProps {
  count: number
  state: BusinessState
  onCheck: (check: Check) => void
}

function ContactLookupToolbar({ count, state, onCheck }: LookupToolbarProps) {
  const hasBroader = useMarketState((state) => state.hasBroaderLookup)
  return (
    <Toolbar>
      <small role="status">
        {count > 0
          ? `${count} selected`
          : `Select 1–${MAX_CHECKED} people to look up their details`}
      </small>
      {CHECKS.filter(({ broader }) => !broader || hasBroader).map((check) => (
        <Button
          key={check.label}
          size="small"
          disabled={state.busy || count === 0}
          onClick={() => onCheck(check)}
        >
          {check.label}
        </Button>
      ))}
    </Toolbar>
  )
}

/**
 * Returns a function that looks up the contact details of the selected people, one person at a
 * time. It stops when the panel closes.
 */
function useContactLookup(state: BusinessState, onChecked: (key: string) => void) {
  const market = useMarketPanel()
  return (selected: readonly PersonContacts[], check: Check) => {
    const people = selected.map(({ person }) => person)
    if (state.busy || !confirmAction(getContactLookupConfirmationText(people.length, check)))
      return undefined
    const closeSignal = market.getCloseSignal()
    return state.run('batch', async () => {
      await lookUpContactDetails(people, check, {
        send: (_, body) =>
          write.add(`${state.resultUrl}/apollo-reveal`, body, { idIn: 'body', read: readCheck }),
        showProgress: (text, isError) => state.setMessage('batch', text, isError),
        showResult: (person, text, isError) =>
          state.setMessage(`person:${getPersonKey(person)}`, text, isError),
        onChecked: (person) => onChecked(getPersonKey(person)),
        isClosed: () => closeSignal.aborted,
      })
      if (closeSignal.aborted) return
      const isReloaded = await state.reload()
      state.setMessage(
        'refresh',
        isReloaded
          ? null
          : 'Saved results could not refresh. Reopen this list before submitting another check.',
        true,
      )
    })
  }
}

interface PersonEntryProps {
  state: BusinessState
  entry: PersonContacts
  isSelected: boolean
  isLimitReached: boolean
  onToggle: () => void
  onSave: () => void
}

function PersonEntry({
  state,
  entry,
  isSelected,
  isLimitReached,
  onToggle,
  onSave,
}: PersonEntryProps) {
  const { person, details } = entry
  const { busy } = state
  const messageKey = `person:${getPersonKey(person)}`
  const review = person.apollo_review
  const isOpenReview = review && review.status !== 'accepted' && review.status !== 'no_match'
  const statusTexts = [
    !details.some(({ kind }) => kind === 'email') && getEmailLookupStatus(person),
    getPhoneLookupStatus(entry),
  ]
  return (
    <li>
      <input
        type="checkbox"
        aria-label={`Select ${person.name ?? 'person'}`}
        checked={isSelected}
        disabled={busy || isLimitReached || Boolean(person.apollo_async_pending)}
        onChange={onToggle}
      />
      <div>
        <b>{person.name}</b>
        {person.title && <small>{person.title}</small>}
        <ContactLinks details={details} />
        <small>{statusTexts.filter(Boolean).join(' · ')}</small>
        <Badge>{person.source === 'apollo' ? 'Apollo' : 'Website'}</Badge>
        <ActionResultMessage state={state} messageKey={messageKey} />
        {hasPersonDetails(person) && (
          <Section
            title={isOpenReview ? 'Review possible match' : 'Contact details & sources'}
            isSecondary
            isTitleForAssistant={false}
            className="qv-phone-disclosure"
          >
            <PersonDetails state={state} person={person} messageKey={messageKey} onSave={onSave} />
          </Section>
        )}
      </div>
    </li>
  )
}

const hasPersonDetails = (person: PersonContacts['person']) =>
  Boolean(person.apollo_lookup_attention) ||
  shouldShowMatchReview(person.apollo_review) ||
  person.match_confidence !== undefined ||
  getSourceUrls(person).length > 0

interface PersonDetailsProps extends Pick<PersonEntryProps, 'state' | 'onSave'> {
  person: PersonContacts['person']
  messageKey: string
}

function PersonDetails({ state, person, messageKey, onSave }: PersonDetailsProps) {
  const { apollo_review: review, apollo_lookup_attention: attention } = person
  const acceptActionName = `accept:${getPersonKey(person)}`
  return (
    <div className="qv-market-person-more">
      {attention && !review?.error && (
        <AnimatedDetails>
          <summary>Contact check needs attention</summary>
          <p>{removeSupportHints(attention)}</p>
        </AnimatedDetails>
      )}
      {shouldShowMatchReview(review) && (
        <ProviderContactMatch
          review={review}
          saveLabel={state.isPhone ? 'Save to Contacts…' : 'Save / review updates'}
          disabled={state.busy}
          accepting={state.doing === acceptActionName}
          onAccept={() => void acceptContactMatch(state, acceptActionName, messageKey, review)}
          onSave={onSave}
        />
      )}
      <p className="qv-market-links">
        {person.match_confidence !== undefined && (
          <small>Provider match: {person.match_confidence}</small>
        )}
        {getSourceUrls(person).map((address) => (
          <WebLink key={address} to={address}>
            Website source
          </WebLink>
        ))}
      </p>
    </div>
  )
}

/**
 * Accepts the match that a data provider has found for a person. If this fails, the list is
 * reloaded, too, to show the current status of the match.
 */
const acceptContactMatch = (
  state: BusinessState,
  actionName: string,
  messageKey: string,
  review: ProviderReview,
) =>
  state.run(actionName, async () => {
    state.setMessage(messageKey, null)
    try {
      const answer = await write.add(
        `${state.resultUrl}/apollo-review/accept`,
        { expected_review: review.sent },
        { read: record({ message: text }) },
      )
      state.saveOptions.closeReview()
      state.announceMessage(
        messageKey,
        (await state.reload())
          ? answer.message || 'Match accepted.'
          : 'Match accepted, but this view could not refresh. Reopen the saved list to see it. No new lookup is needed.',
      )
    } catch (failure) {
      const text = getErrorMessage(failure)
      state.setMessage(
        messageKey,
        (await state.reload())
          ? `${text} The latest saved details are now shown.`
          : `${text} This view could not refresh. Close and reopen this saved list before trying again.`,
        true,
      )
    }
  })

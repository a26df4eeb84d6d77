import { expandAncestorsAndScroll, Button, Skeleton } from '../../../kit/ui/index.ts'
import { ActionResultMessage } from './ActionResultMessage.tsx'
import { SaveContactsList, SaveLeadOptions } from './LeadAndContactOptions.tsx'
import type { BusinessActions } from './useBusinessActions.ts'

interface SavePeopleProps {
  businessActions: BusinessActions
  isForLeads: boolean
  onBack: () => void
}

/** Saves people of a business as contacts, on phones. */
export function SavePeopleSection({ businessActions, isForLeads, onBack }: SavePeopleProps) {
  const { runner, saveOptions } = businessActions
  const { review, isReviewLoading, openReview, hasLoadFailed } = saveOptions
  return (
    <section className="qv-market-review">
      <div ref={expandAncestorsAndScroll}>
        <Button tone="quiet" size="small" icon="back" onClick={onBack}>
          Back to people
        </Button>
      </div>
      <h4>{isForLeads ? 'Contacts & leads' : 'Save to Contacts'}</h4>
      <p>Review what to add or update. Existing contact fields change only when selected.</p>
      {isReviewLoading && <Skeleton label="Loading contact save options…" />}
      <ActionResultMessage
        runner={runner}
        messageKey="contacts-load"
        onRetry={() => void openReview('contacts-load')}
      />
      {review && !isReviewLoading && !hasLoadFailed('contacts-load') && (
        <>
          {review.contacts.length === 0 && (
            <p>
              No contacts are ready to save. Return to People to find or review contact details.
            </p>
          )}
          <SaveContactsList
            businessActions={businessActions}
            review={review}
            isForLeads={isForLeads}
          />
        </>
      )}
    </section>
  )
}

/** Saves a business as a lead, on phones. */
export function SaveLeadSection({ businessActions }: { businessActions: BusinessActions }) {
  const { runner, saveOptions } = businessActions
  const { busy } = runner
  const { review, isReviewLoading, openReview, hasLoadFailed } = saveOptions
  const loadLeadOptions = () => void openReview('lead-load')
  if (isReviewLoading) return <Skeleton label="Loading Lead Tracker options…" />
  if (hasLoadFailed('lead-load'))
    return <ActionResultMessage runner={runner} messageKey="lead-load" onRetry={loadLeadOptions} />
  if (!review)
    return (
      <Button size="small" disabled={busy} onClick={loadLeadOptions}>
        {busy ? 'Wait for the current action…' : 'Load Lead Tracker options'}
      </Button>
    )
  if (review.lead_unavailable)
    return (
      <p>
        This linked lead is unavailable. Review it in Lead Tracker; Contact saving is available
        under People.
      </p>
    )
  if (!review.lead_allowed) return <p>Lead Tracker is not available for this account.</p>
  return <SaveLeadOptions businessActions={businessActions} review={review} />
}

/*
 * Provides the content for saving on phones, one component for people and one for the lead. Both
 * read the same save preview from `businessActions` and decide between a loading placeholder, an
 * error with a retry, and the actual options. They use different error keys, so a failed load
 * shows up in the section that asked for it.
 */
import { expandAncestorsAndScroll, Button, Skeleton } from '../../../kit/ui/index.ts'
import { ActionResultMessage } from './ActionResultMessage.tsx'
import { SaveContactsList, SaveLeadOptions } from './LeadAndContactOptions.tsx'
import type { BusinessActions } from './useBusinessActions.ts'

interface SavePeopleProps {
  businessActions: BusinessActions
  /** Whether contacts can also be linked to the lead of the business. */
  isForLeads: boolean
  /**
   * Called by the back button; the caller is expected to bring the people back into view.
   */
  onBack: () => void
}

/** Saves people of a business as contacts, on phones. */
export function SavePeopleSection({ businessActions, isForLeads, onBack }: SavePeopleProps) {
  const { runner, savePreview, isSavePreviewLoading, loadSavePreview, hasLoadError } =
    businessActions
  // The contacts are held back while the preview loads or after its load failed, even if an
  // earlier preview is still present. The ref function is imported and so keeps its identity,
  // which means React calls it on mounting and unmounting and not on every render.
  return (
    <section className="qv-market-review">
      <div ref={expandAncestorsAndScroll}>
        <Button tone="quiet" size="small" icon="back" onClick={onBack}>
          Back to people
        </Button>
      </div>
      <h4>{isForLeads ? 'Contacts & leads' : 'Save to Contacts'}</h4>
      <p>Review what to add or update. Existing contact fields change only when selected.</p>
      {isSavePreviewLoading && <Skeleton label="Loading contact save options…" />}
      <ActionResultMessage
        runner={runner}
        messageKey="contacts-load-error"
        onRetry={() => void loadSavePreview({ errorKey: 'contacts-load-error' })}
      />
      {savePreview && !isSavePreviewLoading && !hasLoadError('contacts-load-error') && (
        <>
          {savePreview.contacts.length === 0 && (
            <p>
              No contacts are ready to save. Return to People to find or review contact details.
            </p>
          )}
          <SaveContactsList
            businessActions={businessActions}
            savePreview={savePreview}
            isForLeads={isForLeads}
          />
        </>
      )}
    </section>
  )
}

/** Saves a business as a lead, on phones. */
export function SaveLeadSection({ businessActions }: { businessActions: BusinessActions }) {
  const { runner, savePreview, isSavePreviewLoading, loadSavePreview, hasLoadError } =
    businessActions
  const loadLeadOptions = () => void loadSavePreview({ errorKey: 'lead-load-error' })
  // The order of these checks matters. Loading comes first, so that a retry replaces the old error
  // with the placeholder.
  if (isSavePreviewLoading) return <Skeleton label="Loading Lead Tracker options…" />
  // Checked before the missing preview. Otherwise, a failed first load would offer the plain load
  // button instead of the error.
  if (hasLoadError('lead-load-error'))
    return (
      <ActionResultMessage runner={runner} messageKey="lead-load-error" onRetry={loadLeadOptions} />
    )
  // Reached, for example, if the section was expanded while another action was running, as
  // `PhoneBusinessDetails` doesn't load the preview then.
  if (!savePreview)
    return (
      <Button size="small" disabled={runner.busy} onClick={loadLeadOptions}>
        {runner.busy ? 'Wait for the current action…' : 'Load Lead Tracker options'}
      </Button>
    )
  // Takes precedence over `lead_allowed`: if the linked lead is unavailable, this text is shown
  // whatever that flag says.
  if (savePreview.lead_unavailable)
    return (
      <p>
        This linked lead is unavailable. Review it in Lead Tracker; Contact saving is available
        under People.
      </p>
    )
  if (!savePreview.lead_allowed) return <p>Lead Tracker is not available for this account.</p>
  return <SaveLeadOptions businessActions={businessActions} savePreview={savePreview} />
}

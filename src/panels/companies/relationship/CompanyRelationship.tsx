/*
 * Loads a company's relationship record and shows a form to change it, unless the company is the
 * primary one or hasn't been saved yet. The loaded record is the shared state: it supplies the
 * form's initial choice, the list of possible owners and the revision sent with a save. After a
 * save, the updated record replaces it, which also decides whether the support knowledge is shown
 * below the form. Unsaved input there is tracked here, so that the form can ask before a change to
 * client discards it.
 */
import { UnsavedInputContext, useUnsavedInputTracker } from '../../../kit/context/index.ts'
import { useForm, useLoad, type Loaded } from '../../../kit/data/index.ts'
import {
  Badge,
  Button,
  HelpTrigger,
  HintText,
  Notice,
  RecordOrStatus,
  ActionError,
  SelectField,
  useToast,
} from '../../../kit/ui/index.ts'
import { saveIgnoringOwnConflict } from '../saveIgnoringOwnConflict.ts'
import { SupportKnowledge } from '../support/SupportKnowledge.tsx'
import {
  getRelationshipChoice,
  loadCompanyRelationship,
  saveCompanyRelationship,
  type RelationshipRecord,
} from './relationship.ts'
import './relationship.css'

const HELP =
  'Our business means it belongs to this account’s owners, rather than a client. Its saved public profile and approved support topics become available to QV, website chat, phone and email. Staff notes, private documents and financial details are not added. Owned by is optional. This does not change the primary company, team access or tool defaults. Relationship changes save separately from profile edits.'

interface CompanyRelationshipProps {
  /**
   * 0 for a company that hasn't been created yet, which has no relationship to load.
   */
  companyId: number
  /**
   * Whether this is the account's primary company. It always belongs to the account, so there is
   * nothing to choose.
   */
  isPrimary: boolean
}

/**
 * Lets the user choose whether a company is a client or one of the account's own. Saved separately
 * from the profile.
 */
export function CompanyRelationship({ companyId, isPrimary }: CompanyRelationshipProps) {
  // This hook and the next one must run before the early return below, because React needs the
  // same hooks in the same order on every render. `enabled` prevents a request for a company
  // without an id.
  const relationshipLoad = useLoad(
    ['company relationship', companyId],
    (signal) => loadCompanyRelationship(companyId, signal),
    { enabled: companyId > 0, reloadOn: ['companies'] },
  )
  // Shared by two siblings: SupportKnowledge receives it through the context, and the relationship
  // form uses it to ask for confirmation.
  const supportKnowledgeInput = useUnsavedInputTracker()
  if (!companyId)
    return <HintText>Save the company first to choose Client or Our business.</HintText>
  // Until the record has loaded, `primary` comes from the prop and `relationship` is undefined, so
  // no support knowledge is shown. Afterwards the loaded values count. They are the saved ones, so
  // selecting "Our business" in the form shows the support knowledge only once that is saved.
  const { primary = isPrimary, relationship } = relationshipLoad.data?.relationship ?? {}
  // Contains a form of its own, so this section must stay outside the profile form: HTML doesn't
  // allow nested forms.
  return (
    <section className="qv-company-relationship" aria-label="Company relationship">
      <header>
        <h3>Company relationship</h3>
        <HelpTrigger title="About company relationships">{HELP}</HelpTrigger>
        {primary && <Badge tone="accent">Primary company</Badge>}
      </header>
      {primary ? (
        <HintText>
          This is your primary business. Existing tool and integration defaults stay here.
        </HintText>
      ) : (
        <RecordOrStatus loadState={relationshipLoad}>
          {(savedRecord) => (
            <CompanyRelationshipForm
              companyId={companyId}
              savedRecord={savedRecord}
              relationshipLoad={relationshipLoad}
              // Only the account's own companies have support knowledge. Unsaved text there would
              // be lost if the company became a client, so ask first.
              confirmClientChange={(save) =>
                supportKnowledgeInput.confirmLeave(save, 'Discard unsaved support knowledge?')
              }
            />
          )}
        </RecordOrStatus>
      )}
      {relationship === 'owned' && !primary && (
        <UnsavedInputContext value={supportKnowledgeInput}>
          <SupportKnowledge companyId={companyId} />
        </UnsavedInputContext>
      )}
    </section>
  )
}

interface RelationshipFormProps {
  companyId: number
  savedRecord: RelationshipRecord
  /**
   * The load that `savedRecord` came from. The form writes the result of a save to it and reloads
   * it after an error.
   */
  relationshipLoad: Loaded<RelationshipRecord>
  /**
   * Receives the save as a function, because it may have to wait for the user's answer. If the
   * user declines, nothing is submitted.
   */
  confirmClientChange: (save: () => void) => void
}

function CompanyRelationshipForm(props: RelationshipFormProps) {
  const { companyId, savedRecord, relationshipLoad, confirmClientChange } = props
  const { relationship: savedRelationship, owners } = savedRecord
  const toast = useToast(5000)
  // Starts with the two fields that the user can change. The revision isn't part of the form's
  // values; it is taken from the saved record when saving.
  const form = useForm(getRelationshipChoice(savedRelationship), async (choice) => {
    // A loaded record counts as this form's own version only if both fields match. If the user
    // chose owner 7 and the latest record is owned without a parent, it is someone else's change.
    // The comparison also works for clients, whose parent is null both in the form after switching
    // to "Client" and in the request.
    const updatedRecord = await saveIgnoringOwnConflict({
      save: () => saveCompanyRelationship(companyId, choice, savedRelationship.revision),
      loadLatest: () => loadCompanyRelationship(companyId),
      isOwnVersion: ({ relationship: latest }) =>
        latest.relationship === choice.relationship &&
        latest.parent_company_id === choice.parent_company_id,
    })
    // Makes the new revision available to the next save, which would otherwise send the old one.
    // It also updates the parent component, which then shows or removes the support knowledge.
    relationshipLoad.setData(() => updatedRecord)
    toast('Relationship saved.')
    return choice
  })
  // These are the values being edited, which can differ from `savedRelationship` until they are
  // saved.
  const { relationship, parent_company_id: parent } = form.values
  // True if the selected owner is no longer offered, for example parent 12 when the owners are 3
  // and 8. The menu then gets an extra option for it, so that the value still matches one. Null
  // means that there is no parent company, so nothing is missing.
  const isOwnerMissing = parent !== null && !owners.some(({ id }) => id === parent)
  return (
    <form
      onSubmit={(event) => {
        // Must happen right away and not only on submit: while the user is being asked, or after
        // they decline, the browser would otherwise send the form itself and load a new page.
        event.preventDefault()
        // Only a change to client can remove the support knowledge from the page, so saving an
        // owned company needs no question.
        if (relationship === 'owned') void form.submit(event)
        else confirmClientChange(() => void form.submit(event))
      }}
    >
      {!savedRelationship.available && (
        <Notice tone="error">
          The company relationship update needs its database setup installed.
        </Notice>
      )}
      <SelectField
        label="Relationship"
        assistantFieldName="relationship"
        disabled={!savedRelationship.available}
        options={[
          { value: 'client', label: 'Client' },
          { value: 'owned', label: 'Our business' },
        ]}
        value={relationship}
        onChange={(next) =>
          form.change({ relationship: next, ...(next === 'client' && { parent_company_id: null }) })
        }
      />
      {relationship === 'owned' && (
        <SelectField
          label="Owned by (optional)"
          assistantFieldName="parent_company_id"
          disabled={!savedRelationship.available}
          help="Shares public profile details with your customer-facing agents."
          options={[
            { value: null, label: 'Account holders — no parent company' },
            ...owners.map(({ id, name }) => ({ value: id, label: name })),
            ...(isOwnerMissing
              ? [{ value: parent, label: 'Previous owner unavailable — choose another' }]
              : []),
          ]}
          value={parent}
          onChange={(id) => form.change({ parent_company_id: id })}
        />
      )}
      {(form.dirty || form.saving) && (
        <Button
          type="submit"
          tone="primary"
          busy={form.saving}
          disabled={!savedRelationship.available}
        >
          {form.saving ? 'Saving…' : 'Save relationship'}
        </Button>
      )}
      <ActionError
        retryLabel="Reload relationship"
        retrying={relationshipLoad.refreshing}
        onRetry={() => {
          // Gives up the choice that couldn't be saved, then loads the record again, including the
          // revision that the next save has to send.
          form.discard()
          void relationshipLoad.reload()
        }}
      >
        {form.error}
      </ActionError>
    </form>
  )
}

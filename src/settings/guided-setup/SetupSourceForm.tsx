/*
 * Renders the inputs for one source of information at a time, and a submit button that stays
 * disabled until that source is complete. The values live in the `form` passed in by the parent,
 * which also handles submitting; the components here only read and change them. Choosing a file or
 * a mailbox has its own component, because each needs something extra: the open state of a picker,
 * or a list loaded from the service. Consent to analyzing Sent emails is withdrawn whenever the
 * choice it was given for changes.
 */
import { useState } from 'react'
import { FileLibraryPicker } from '../../files/index.ts'
import { useLoad, type Form } from '../../kit/data/index.ts'
import {
  Button,
  CheckboxField,
  HintText,
  Notice,
  RecordOrStatus,
  ActionError,
  SelectField,
  TextAreaField,
  TextField,
} from '../../kit/ui/index.ts'
import { loadProviderConnections } from '../profile/communications/connections.ts'
import type { SetupTarget } from './fields.ts'
import {
  isSetupSourceComplete,
  SETUP_QUESTIONS,
  type SetupSource,
  type SourceValues,
} from './source.ts'

interface SourceFormProps {
  form: Form<SourceValues>
  target: SetupTarget
  /**
   * Only the list of mailboxes depends on this: it isn't loaded while the section is closed.
   */
  isOpen: boolean
  /**
   * Whether the user can request suggestions. False until it is known whether there already are
   * some.
   */
  canStart: boolean
  /**
   * Blocks submitting even if the source is complete. Its hint takes the place of the one about
   * adding a source, so the two are never shown together.
   */
  needsCompany: boolean
}

/**
 * Entries without `isFor` are offered for every target. A profile therefore gets paste, questions,
 * file and sent, and a company target gets paste, existing, file and website, in this order. A
 * target's initial source must be among those offered for it.
 */
const SOURCES: readonly { value: SetupSource; label: string; isFor?: 'profile' | 'business' }[] = [
  { value: 'paste', label: 'Paste information' },
  { value: 'existing', label: 'Use saved company details', isFor: 'business' },
  { value: 'questions', label: 'Answer a few questions', isFor: 'profile' },
  { value: 'file', label: 'Choose a file' },
  { value: 'website', label: 'Read company website pages', isFor: 'business' },
  { value: 'sent', label: 'Review my recent Sent emails', isFor: 'profile' },
]

/** Form for choosing the information that the suggestions are based on. */
export function SetupSourceForm({ form, target, isOpen, canStart, needsCompany }: SourceFormProps) {
  // `values.answers` needs an entry for each of `SETUP_QUESTIONS`, because `with` throws a
  // RangeError for an index outside the array. It returns a copy, so the current values aren't
  // mutated.
  const { values, saving } = form
  // Decides which inputs are rendered below. Selecting another source passes just the new source
  // and `hasConsent: false` to the form, so the user has to confirm the Sent review again after
  // switching away and back.
  const { source } = values
  // All other targets describe a company.
  const targetGroup = target === 'profile' ? 'profile' : 'business'
  // One of three conditions for submitting, next to `canStart` and `needsCompany`. While only
  // `canStart` is missing, the button is disabled without a hint.
  const isReady = isSetupSourceComplete(values)
  return (
    <form className="qv-guided-setup" aria-label="Guided setup" onSubmit={form.submit}>
      <SelectField
        label="Start with"
        options={SOURCES.filter(({ isFor }) => isFor === undefined || isFor === targetGroup)}
        value={source}
        readOnly={saving}
        onChange={(next) => form.change({ source: next, hasConsent: false })}
      />
      {source === 'paste' && (
        <TextAreaField
          label={
            target === 'profile'
              ? 'Paste your About information'
              : 'Paste your company information or list'
          }
          placeholder={
            target === 'profile'
              ? 'Copy the About section from your own LinkedIn or Facebook profile, or write a few notes.'
              : 'Paste services, products with prices, existing FAQs or company information.'
          }
          rows={5}
          maxLength={24_000}
          {...form.field('text')}
        />
      )}
      {source === 'existing' && (
        <HintText>
          Uses the saved company overview, services, products and FAQs. Review suggestions for gaps
          or details you need to confirm.
        </HintText>
      )}
      {source === 'questions' &&
        SETUP_QUESTIONS.map((question, index) => (
          <TextAreaField
            key={question}
            label={question}
            rows={2}
            maxLength={5000}
            readOnly={saving}
            value={values.answers[index] ?? ''}
            onChange={(answer) => form.change({ answers: values.answers.with(index, answer) })}
          />
        ))}
      {source === 'file' && <FileSourceField form={form} />}
      {source === 'website' && (
        <>
          <TextAreaField
            label="Website pages (one URL per line, up to three)"
            placeholder="https://example.com/about"
            help={
              target === 'company'
                ? 'Includes relevant About, Contact, Hours and Menu pages.'
                : 'Only the supplied pages will be read.'
            }
            {...form.field('website')}
          />
          {target === 'company' && (
            <CheckboxField
              label="These sources describe the same business, including any older names."
              {...form.field('isSameBusiness')}
            />
          )}
        </>
      )}
      {source === 'sent' && <SentMailSourceFields form={form} isOpen={isOpen} />}
      <TextField
        label="Anything to focus on? (optional)"
        maxLength={2000}
        placeholder="For example: highlight our home repair services"
        {...form.field('request')}
      />
      {target === 'policies' && (
        <Notice>
          Policy drafts need your review. Missing terms stay marked for confirmation; this helper
          does not research current legal requirements or certify compliance.
        </Notice>
      )}
      <ActionError>{form.error}</ActionError>
      <div>
        <Button
          type="submit"
          tone="primary"
          busy={saving}
          disabled={!canStart || !isReady || needsCompany}
        >
          {saving ? 'Starting…' : 'Prepare suggestions'}
        </Button>
      </div>
      {needsCompany ? (
        <HintText>Save the company first, then reopen it to prepare suggestions.</HintText>
      ) : (
        !isReady && (
          <HintText>
            Add a source above{source === 'sent' && ' and confirm the Sent review'} to continue.
          </HintText>
        )
      )}
    </form>
  )
}

/**
 * Lets the user choose a file that is already in their library; nothing is uploaded here. The
 * picker is always rendered, and `isPicking` determines whether it is open.
 */
function FileSourceField({ form }: Pick<SourceFormProps, 'form'>) {
  const [isPicking, setPicking] = useState(false)
  // Without a file, the text next to the button says which kinds of files are suitable.
  const { file } = form.values
  return (
    <div className="qv-guided-file">
      <Button icon="folder" disabled={form.saving} onClick={() => setPicking(true)}>
        Choose from my files
      </Button>
      <span>{file?.name ?? 'Choose a PDF, document or spreadsheet with readable text.'}</span>
      <HintText>
        Upload new documents in File Manager first. Images without extracted text can be transcribed
        in chat and pasted here.
      </HintText>
      <FileLibraryPicker
        isOpen={isPicking}
        title="Choose setup source"
        onClose={() => setPicking(false)}
        onSelect={({ id, title, name }) => {
          // Only the id and a name for display are kept. A file with an empty title and the name
          // `menu.pdf` is shown as `menu.pdf`.
          form.change({ file: { id, name: title || name } })
          // The picker's open state is controlled from here, so selecting a file has to close it
          // explicitly, just like `onClose`.
          setPicking(false)
        }}
      />
    </div>
  )
}

/**
 * Asks for a mailbox, a number of messages and consent. The consent covers exactly that sample, so
 * changing either of the other two resets it: after ticking the box for 20 messages, choosing 50
 * clears it again.
 */
function SentMailSourceFields({ form, isOpen }: Pick<SourceFormProps, 'form' | 'isOpen'>) {
  // This component is only mounted while the Sent source is selected, so users who choose another
  // source don't trigger the request.
  const list = useLoad(
    ['guided setup', 'mailboxes'],
    async (signal) => {
      const { connections } = await loadProviderConnections(signal)
      // A connection has to meet all three conditions: an active IMAP account without the `email`
      // capability is left out. The labels below rely on this filter, because they call every
      // provider other than `outlook` IMAP.
      return connections.filter(
        ({ provider, status, capabilities }) =>
          ['imap', 'outlook'].includes(provider) &&
          status === 'active' &&
          capabilities.includes('email'),
      )
    },
    { enabled: isOpen },
  )
  // The fields depend on the loaded list, so they are rendered from it, including the consent
  // checkbox. An empty value stands for no mailbox and comes first, so that no mailbox has to be
  // preselected.
  return (
    <RecordOrStatus loadState={list}>
      {(mailboxes) => (
        <>
          <SelectField
            label="Mailbox"
            options={[
              { value: '', label: 'Choose a connected mailbox' },
              ...mailboxes.map(({ uuid, provider, email_address: address }) => ({
                value: uuid,
                label: `${address} · ${provider === 'outlook' ? 'Microsoft' : 'IMAP'}`,
              })),
            ]}
            readOnly={form.saving}
            value={form.values.mailbox}
            onChange={(mailbox) => form.change({ mailbox, hasConsent: false })}
          />
          <SelectField
            label="Recent Sent messages"
            options={[20, 50, 100].map((value) => ({ value, label: `Up to ${value} messages` }))}
            readOnly={form.saving}
            value={form.values.sentLimit}
            onChange={(sentLimit) => form.change({ sentLimit, hasConsent: false })}
          />
          <HintText>
            Uses the saved Sent folder for this mailbox. Configure it in Communications → Email
            &amp; Calendar Accounts. Microsoft needs email-read access. This does not scan your
            Inbox.
          </HintText>
          <CheckboxField
            label="I want Quorvin to analyze this Sent sample for profile, assistant-note and relationship suggestions. I’ll review them before saving. This is a one-time review, not ongoing monitoring."
            {...form.field('hasConsent')}
          />
        </>
      )}
    </RecordOrStatus>
  )
}

/*
 * Edits the text of one event draft and previews it. In assistant mode the text is generated from
 * the event details, can be edited and must then be approved; in the other mode the description
 * itself is the text. The component keeps no copy of the draft: edits go out through the change
 * callback and come back as a new draft. Changing the text or the mode withdraws the approval, so
 * an approval refers to the text it was given for.
 */
import { useActionRunner } from '../../../kit/data/index.ts'
import {
  Button,
  HintText,
  ImageProgress,
  ActionError,
  SelectField,
  TextAreaField,
} from '../../../kit/ui/index.ts'
import { isLocalDateTime } from '../times/times.ts'
import { parseEventMarkdown, type CopyText } from './markdown.ts'
import type { EventDraft } from './draft.ts'
import { generateEventCopy } from './requests.ts'

interface EventCopyEditorProps {
  siteId: number | string
  draft: EventDraft
  /**
   * Set by the parent. It disables the controls here in addition to the lock during a running
   * generation.
   */
  isLocked: boolean
  /**
   * Receives just the fields that change, not a whole draft.
   */
  change: (changes: Partial<EventDraft>) => void
}

/**
 * Lets the user choose whether the assistant writes the text for an event or their own description
 * is used unchanged, and shows a preview.
 */
export function EventCopyEditor({ siteId, draft, isLocked, change }: EventCopyEditorProps) {
  const action = useActionRunner()
  const { copy_mode: mode, copy_text: copy, copy_approved: isApproved } = draft
  // While text is being generated, the mode and the text can't be edited, because the arriving
  // result would replace those edits.
  const isDisabled = isLocked || action.busy
  // Text and approval change in one call, so there is no moment at which new text still counts as
  // approved. Generating, typing and the two insert buttons all go through here.
  const changeAdTextAndResetApproval = (copy_text: string) =>
    change({ copy_text, copy_approved: false })
  // Runs as an action, so that the missing-details error below and a failed request both show up
  // in the same place under the preview.
  const generateAdvertisingText = () =>
    void action.run('copy', async () => {
      // Checked before the request is sent. Trimming makes a title or description of nothing but
      // spaces count as missing.
      if (!draft.title.trim() || !draft.description.trim())
        throw new Error('Add a title and a few event details first.')
      // Only the two copy fields are written when the answer arrives. The other fields of the
      // event aren't locked by this component, so writing back the draft from before the request
      // could undo what was typed meanwhile.
      changeAdTextAndResetApproval(await generateEventCopy(siteId, draft))
    })
  const isAiCopy = mode === 'ai'
  // The generated text stays in the draft while the user's own copy is selected. Switching back
  // shows it again, but it has to be approved anew.
  const previewText = isAiCopy ? copy : draft.description
  // The insert buttons append to the end of the text: "Doors at 7" becomes "Doors at 7", a blank
  // line and "## Heading", while a bullet goes on the very next line. The approval button is
  // limited to assistant mode and stays disabled for blank text and for text that is already
  // approved.
  return (
    <section
      className="qv-site-event-copy"
      aria-label="Event copy and preview"
      aria-busy={action.busy}
    >
      <SelectField
        label="Event copy"
        options={[
          { value: 'ai', label: 'Let Quorvin write from my event details' },
          { value: 'own', label: 'Use my own copy — no AI rewriting' },
        ]}
        value={mode}
        disabled={isDisabled}
        onChange={(next) => {
          // An error from generating text has no meaning in the other mode, so it is removed
          // together with the approval.
          action.clearError()
          change({ copy_mode: next, copy_approved: false })
        }}
      />
      {isAiCopy && (
        <>
          <HintText>
            Turn the details above into descriptive event copy. Review and edit the result before
            creating the event. Quorvin keeps your cost and dates as entered.
          </HintText>
          <div>
            <Button
              icon="sparkles"
              busy={action.busy}
              disabled={isLocked}
              onClick={generateAdvertisingText}
            >
              {action.busy
                ? 'Writing event copy…'
                : copy
                  ? 'Regenerate event copy'
                  : 'Generate event copy'}
            </Button>
          </div>
          {action.busy && (
            <ImageProgress
              label="Writing your event copy…"
              note="Preparing a draft for you to review before creating the event."
            />
          )}
          {copy && (
            <>
              <TextAreaField
                label="Edit proposed copy"
                rows={8}
                maxLength={6000}
                help="Blank lines separate paragraphs. Heading and bullet markers become formatting in the preview."
                value={copy}
                disabled={isDisabled}
                onChange={changeAdTextAndResetApproval}
              />
              <div className="qv-site-event-buttons">
                <Button
                  size="small"
                  disabled={isDisabled}
                  onClick={() => changeAdTextAndResetApproval(`${copy}\n\n## Heading`)}
                >
                  Add heading
                </Button>
                <Button
                  size="small"
                  disabled={isDisabled}
                  onClick={() => changeAdTextAndResetApproval(`${copy}\n- Detail`)}
                >
                  Add bullet
                </Button>
              </div>
            </>
          )}
        </>
      )}
      {previewText.trim() && <EventContentPreview draft={draft} copy={previewText} />}
      {isAiCopy && copy && (
        <div>
          <Button
            disabled={isDisabled || isApproved || !copy.trim()}
            onClick={() => change({ copy_approved: true })}
          >
            {isApproved ? 'Copy selected' : 'Use this copy'}
          </Button>
        </div>
      )}
      <ActionError>{action.error}</ActionError>
    </section>
  )
}

/**
 * Renders a line of text with its bold parts. The plain parts are returned as strings, which need
 * no key in React.
 */
const FormattedTexts = ({ texts }: { texts: readonly CopyText[] }) =>
  texts.map(({ text, isBold }, index) =>
    // oxlint-disable-next-line react/no-array-index-key -- The texts have no IDs and no state.
    isBold ? <strong key={index}>{text}</strong> : text,
  )

/**
 * Shows the event roughly as content, without the website's layout. It gets the text separately,
 * because that is the generated copy or the description depending on the mode.
 */
function EventContentPreview({ draft, copy }: { draft: EventDraft; copy: string }) {
  const { title, start, end, venue, cost } = draft
  // Leave out incomplete dates. They are only displayed in their field.
  const formatEventTime = (time: string) => isLocalDateTime(time) && time.replace('T', ' ')
  // An incomplete time yields false and is filtered out before joining. With a start of
  // "2025-05-01T19:00" and no end, the line reads "2025-05-01 19:00" without a trailing dash.
  return (
    <article
      className="qv-site-event-preview qv-shape-container"
      aria-label="Event content preview"
    >
      <small>Content preview</small>
      <h4>{title}</h4>
      {start && <p>{[formatEventTime(start), formatEventTime(end)].filter(Boolean).join(' – ')}</p>}
      {venue && <p>{venue}</p>}
      {parseEventMarkdown(copy).map((block, index) => {
        // The kind is part of the key, so a block that turns from a paragraph into a list while
        // the user types is treated as a new element.
        const key = `${index} ${block.kind}`
        // Lists are handled first, because they hold several items with texts of their own, while
        // the other blocks have a single set of texts.
        if (block.kind === 'list')
          return (
            <ul key={key}>
              {block.items.map((texts, at) => (
                // oxlint-disable-next-line react/no-array-index-key -- The items have no IDs and no state.
                <li key={at}>
                  <FormattedTexts texts={texts} />
                </li>
              ))}
            </ul>
          )
        // Headings in the text rank below the event's title, which is an h4. Every remaining kind
        // of block becomes a paragraph.
        const Element = block.kind === 'heading' ? 'h5' : 'p'
        return (
          <Element key={key}>
            <FormattedTexts texts={block.texts} />
          </Element>
        )
      })}
      {cost.trim() && (
        <p>
          <strong>Admission:</strong> {cost.trim()}
        </p>
      )}
      <HintText>
        WordPress applies your website’s fonts and event layout. Recurring events use their own
        dates.
      </HintText>
    </article>
  )
}

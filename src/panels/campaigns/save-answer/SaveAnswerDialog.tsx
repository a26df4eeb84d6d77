import { Bookmark, CircleCheck } from 'lucide-react'
import { useState } from 'react'
import { emitResourceChanged } from '../../../kit/context/index.ts'
import { useForm, useLoad } from '../../../kit/data/index.ts'
import type { DialogProps } from '../../../kit/panels/index.ts'
import {
  Button,
  DialogFooter,
  EmptyState,
  FieldGrid,
  ModalDialog,
  Notice,
  ErrorNotices,
  ActionError,
  SelectField,
  Skeleton,
  TextField,
} from '../../../kit/ui/index.ts'
import { getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { truncateWithEllipsis } from '../../../lib/text.ts'
import { loadCampaigns, type Campaign } from '../campaigns.ts'
import {
  createCampaignForAnswer,
  SAVE_TYPES,
  saveAnswerToCampaign,
  type Answer,
  type SaveResult,
  type SaveType,
} from './saveAnswerToCampaign.ts'
import './save-answer.css'

const NEW_CAMPAIGN_VALUE = 'new'
const NO_NAME = { name: '' }
const MAX_PREVIEW_LENGTH = 500

/**
 * Dialog that saves a response of the assistant to a campaign, as one text or split into several.
 */
export default function SaveAnswerDialog({ dialog, onClose }: DialogProps<'save_to_campaign'>) {
  const { content, messageId, threadId } = dialog
  const answer = messageId && threadId ? { thread: threadId, message: messageId, content } : null
  const campaigns = useLoad(['campaigns to save to'], (signal) =>
    loadCampaigns(signal, getDefaultErrorMessageOptions('Campaigns could not be loaded.')),
  )
  /**
   * Campaigns that were created in this dialog. They are kept here because the full list may have
   * failed to load.
   */
  const [createdCampaigns, setCreatedCampaigns] = useState<readonly Campaign[]>([])
  const loadedCampaigns = campaigns.data?.campaigns ?? []
  const campaignOptions = [
    ...createdCampaigns,
    ...loadedCampaigns.filter(({ id }) => !createdCampaigns.some((other) => other.id === id)),
  ]
  const [target, setTarget] = useState(NEW_CAMPAIGN_VALUE)
  const [type, setType] = useState<SaveType>('complete_brief')
  const [saveResult, setSaveResult] = useState<SaveResult | null>(null)

  /**
   * Creates a campaign and selects it. If saving the assistant's answer to it fails, a retry uses
   * this campaign instead of creating another one.
   */
  async function createAndSelectCampaign(answerToSave: Answer, name: string): Promise<number> {
    const newCampaign = await createCampaignForAnswer(answerToSave, name)
    setCreatedCampaigns((current) => [newCampaign, ...current])
    setTarget(String(newCampaign.id))
    emitResourceChanged(['campaigns'])
    return newCampaign.id
  }
  const form = useForm(
    // Only the name counts as unsaved input, so the selected campaign and type aren't in the form.
    NO_NAME,
    async ({ name }) => {
      if (!answer) return NO_NAME
      const campaignId =
        target === NEW_CAMPAIGN_VALUE ? await createAndSelectCampaign(answer, name) : Number(target)
      setSaveResult(await saveAnswerToCampaign(campaignId, answer, type))
      emitResourceChanged(['campaigns'])
      // The form then counts as saved, so that closing the dialog asks nothing.
      return { name }
    },
    { createsRecord: true },
  )
  const canSave =
    answer !== null && (target !== NEW_CAMPAIGN_VALUE || form.values.name.trim() !== '')

  return (
    <ModalDialog
      title="Save to Campaign"
      icon={<Bookmark />}
      toolGroup="sales"
      // Don't ask about unsaved input during a save, because saving continues after the dialog has
      // closed.
      {...(!form.saving && { form })}
      onClose={onClose}
    >
      {saveResult ? (
        <>
          <EmptyState
            icon={<CircleCheck />}
            title={saveResult.count > 1 ? `${saveResult.count} items saved!` : 'Saved!'}
            text={saveResult.text}
          />
          <DialogFooter>
            <Button tone="primary" autoFocus onClick={onClose}>
              Done
            </Button>
          </DialogFooter>
        </>
      ) : (
        <form className="qv-save-answer" onSubmit={form.submit}>
          {!answer && (
            <Notice tone="warning">
              This response is still temporary and cannot be bound to its saved conversation message
              yet.
            </Notice>
          )}
          <ErrorNotices loadState={campaigns} />
          {campaigns.loading ? (
            <Skeleton shape="text" />
          ) : (
            <FieldGrid>
              <SelectField
                label="Campaign"
                assistantFieldName="campaignId"
                value={target}
                onChange={setTarget}
                disabled={form.saving}
                options={[
                  { value: NEW_CAMPAIGN_VALUE, label: '+ Create New Campaign' },
                  ...campaignOptions.map(({ id, name }) => ({
                    value: String(id),
                    label: name,
                  })),
                ]}
              />
              {target === NEW_CAMPAIGN_VALUE && (
                <TextField
                  label="Campaign Name"
                  required
                  autoFocus
                  placeholder="e.g. GRX Spring Push"
                  {...form.field('name')}
                  assistantFieldName="newName"
                />
              )}
              <SelectField
                label="Content Type"
                assistantFieldName="assetType"
                value={type}
                onChange={setType}
                disabled={form.saving}
                options={SAVE_TYPES}
              />
              <section className="qv-save-answer-preview" aria-label="Preview">
                <h3>Preview</h3>
                <div className="qv-shape-container">
                  {truncateWithEllipsis(content, MAX_PREVIEW_LENGTH)}
                </div>
              </section>
            </FieldGrid>
          )}
          <DialogFooter>
            <ActionError>{form.error}</ActionError>
            <Button
              onClick={() => {
                form.discard()
                onClose()
              }}
            >
              Cancel
            </Button>
            <Button
              type="submit"
              tone="primary"
              busy={form.saving}
              disabled={!canSave || campaigns.loading}
            >
              {form.saving ? 'Saving…' : 'Save'}
            </Button>
          </DialogFooter>
        </form>
      )}
    </ModalDialog>
  )
}

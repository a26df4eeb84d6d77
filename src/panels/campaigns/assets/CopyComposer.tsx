import type { FormEvent } from 'react'
import { useForm, type Loaded } from '../../../kit/data/index.ts'
import {
  Button,
  FieldGrid,
  NumberField,
  Refusal,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import { RequestError } from '../../../lib/http.ts'
import { isUnanswered } from '../../../lib/retryIds.ts'
import type { OpenCampaign } from '../openCampaign.ts'
import { generateText } from '../writes.ts'
import type { ComposerSettings } from './Assets.tsx'
import { COPY_TYPES, typeLabel } from './assets.ts'

interface CopyComposerProps {
  openCampaign: OpenCampaign
  settings: ComposerSettings
  onChange: (part: Partial<ComposerSettings>) => void
  assets: Pick<Loaded<unknown>, 'reload'>
}

const NOTHING = { emphasis: '' }

/** Has texts written from the campaign's brief. */
export function CopyComposer({ openCampaign, settings, onChange, assets }: CopyComposerProps) {
  const { campaign, toast, copying, kept, saveInPanel } = openCampaign
  const words = kept.of('emphasis')
  const { copyType: type, copyCount: count } = settings
  const form = useForm(
    NOTHING,
    async ({ emphasis }) => {
      try {
        const { saved } = await generateText(campaign.id, { type, count, emphasis })
        toast(`Generated and verified ${saved} ${typeLabel(type)} asset(s).`)
      } catch (failure) {
        // They may be there all the same.
        if (isUnanswered(failure)) void assets.reload()
        throw failure
      }
      await assets.reload()
      return NOTHING
    },
    { adds: true, kept: words, savesInBackground: true },
  )
  const order = `copy ${campaign.id}`
  // It may have been ordered before the user looked at something else.
  const isMaking = copying.isBusy(order)
  async function make(event: FormEvent) {
    // Whoever looks at something else meanwhile isn't asked about words that were sent.
    const endMaking = words.markShown()
    try {
      await saveInPanel(async () => {
        // Why not has been told.
        if (!(await form.submit(event))) throw new RequestError('', 'aborted')
      }, order)
    } finally {
      endMaking()
    }
  }
  return (
    <form
      className="qv-campaigns-box qv-shape-container"
      aria-label="Create campaign copy"
      onSubmit={(event) => {
        event.preventDefault()
        void copying.run(order, () => make(event))
      }}
    >
      <h3>Create campaign copy</h3>
      <FieldGrid columns={2}>
        <SelectField
          label="What do you need?"
          field="textAssetType"
          value={type}
          onChange={(copyType) => onChange({ copyType })}
          options={COPY_TYPES}
        />
        <NumberField
          label="Number of options"
          field="textCount"
          placeholder="Count"
          min={1}
          max={20}
          required
          keepsRange
          value={count}
          onChange={(copyCount) => onChange({ copyCount })}
        />
        <TextField
          className="qv-field-wide"
          label="Anything to emphasize? (optional)"
          placeholder="For example: focus on same-day service"
          {...form.field('emphasis')}
          field="textPrompt"
          readOnly={isMaking}
        />
      </FieldGrid>
      <Refusal>{form.error}</Refusal>
      <Button type="submit" tone="primary" busy={isMaking}>
        {isMaking ? 'Generating…' : `Generate ${count}`}
      </Button>
    </form>
  )
}

import {
  Button,
  FieldGrid,
  NumberField,
  ActionError,
  SelectField,
  TextField,
} from '../../../kit/ui/index.ts'
import type { ComposerSettings } from './CampaignAssets.tsx'
import { COPY_TYPES } from './assets.ts'
import { useTextGeneration, type TextGenerationOptions } from './useTextGeneration.ts'

interface GenerateTextFormProps extends TextGenerationOptions {
  onChange: (part: Partial<ComposerSettings>) => void
}

/** Form that generates advertising texts from the campaign's brief. */
export function GenerateCampaignTextForm(props: GenerateTextFormProps) {
  const { settings, onChange } = props
  const { copyType, copyCount } = settings
  const { form, isGenerating, submit } = useTextGeneration(props)
  return (
    <form
      className="qv-campaigns-box qv-shape-container"
      aria-label="Create campaign copy"
      onSubmit={submit}
    >
      <h3>Create campaign copy</h3>
      <FieldGrid columns={2}>
        <SelectField
          label="What do you need?"
          assistantFieldName="textAssetType"
          value={copyType}
          onChange={(type) => onChange({ copyType: type })}
          options={COPY_TYPES}
        />
        <NumberField
          label="Number of options"
          assistantFieldName="textCount"
          placeholder="Count"
          min={1}
          max={20}
          required
          checksRangeOnBlur
          value={copyCount}
          onChange={(count) => onChange({ copyCount: count })}
        />
        <TextField
          className="qv-field-wide"
          label="Anything to emphasize? (optional)"
          placeholder="For example: focus on same-day service"
          {...form.field('emphasis')}
          assistantFieldName="textPrompt"
          readOnly={isGenerating}
        />
      </FieldGrid>
      <ActionError>{form.error}</ActionError>
      <Button type="submit" tone="primary" busy={isGenerating}>
        {isGenerating ? 'Generating…' : `Generate ${copyCount}`}
      </Button>
    </form>
  )
}

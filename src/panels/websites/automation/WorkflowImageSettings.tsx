/*
 * Renders the image part of a workflow draft as controlled fields: the mode select is always
 * present, and the chosen mode decides what follows it. With `none` nothing follows, `library`
 * adds the format select and the Files picker, and both generating modes add the format select and
 * the style editor. No state is kept here. Each field shows what `values` holds and reports an
 * edit through `change` with just the keys it touches, so the owner of the draft has to merge them
 * and render again.
 */
import { FilesImagePicker } from '../../../files/index.ts'
import { AuthImage, HelpTrigger, HintText, Section, SelectField } from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import {
  EVENT_WORDS,
  ImageFormatSelect,
  ImageOptionsEditor,
  readImageOptions,
} from '../../../publishing/index.ts'
import type { CalendarAutomationStatus } from './automation.ts'
import type { CalendarWorkflowDraft } from './workflowDraft.ts'

interface WorkflowImageSettingsProps {
  isNew: boolean
  /**
   * Comes from the loaded automation status, not from the draft, and is only handed on to the
   * options editor of the generating modes.
   */
  guidance: CalendarAutomationStatus['image_guidance']
  values: CalendarWorkflowDraft
  disabled: boolean
  /**
   * Takes a partial draft, for example `{ image_mode: 'library' }`. Keys that are left out must
   * keep their value: switching the mode doesn't send `image_file_id`, so a picture chosen earlier
   * is still selected when the user returns to `library`. `settings.change` of `useWorkflowForm`
   * has this shape and also withdraws the user's consent.
   */
  change: (changes: Partial<CalendarWorkflowDraft>) => void
  onRefreshGuidance: () => Promise<boolean>
}

/** Settings for the images of imported events. */
export function WorkflowImageSettings(props: WorkflowImageSettingsProps) {
  const { isNew, guidance, values, disabled, change, onRefreshGuidance } = props
  // `fileId` is null until a picture is chosen. The picker is then shown without a preview.
  const { image_mode: mode, image_file_id: fileId } = values
  // Both generating modes share one style editor. They differ only in the stored mode and the help
  // text, so a further generating mode has to be added here to get the editor.
  const isGenerated = mode === 'generate_shared' || mode === 'generate_each'
  return (
    <>
      <SelectField
        label="Images"
        beside={
          <HelpTrigger variant="assistant-help" title="Image generation">
            <p>
              {mode === 'generate_shared'
                ? 'Each recurring series deliberately uses one identical image across its dates. Choose different artwork above for a fresh image on every date.'
                : 'Each event date gets a fresh composition based on its own title and description.'}
            </p>
            <p>
              Changes apply only to new content; published events and prepared images stay the same.
              References guide the style, not the event’s subject or performers. To show the actual
              band or speaker, use an unedited photo. Otherwise, music artwork shows instruments or
              concert scenes instead of made-up people.
            </p>
          </HelpTrigger>
        }
        options={[
          { value: 'none', label: 'No generated image' },
          { value: 'library', label: 'Reuse a Quorvin Files image' },
          {
            value: 'generate_shared',
            label: 'Reuse the SAME image for every date in a recurring series',
          },
          { value: 'generate_each', label: 'Generate DIFFERENT artwork for each event date' },
        ]}
        value={mode}
        disabled={disabled}
        onChange={(image_mode) => change({ image_mode })}
      />
      {mode !== 'none' && (
        <ImageFormatSelect
          value={values.image_format}
          disabled={disabled}
          onChange={(image_format) => change({ image_format })}
        />
      )}
      {mode === 'library' && (
        <div className="qv-automation-pictures">
          {fileId && (
            <AuthImage
              fileId={fileId}
              src={path`/api/files/${fileId}/preview`}
              alt="Selected event image"
            />
          )}
          <FilesImagePicker
            label="Choose image from Quorvin Files"
            disabled={disabled}
            onSelected={(_image, { id }) => change({ image_file_id: id })}
          />
        </div>
      )}
      {isGenerated && (
        <Section
          title="Image style and inspiration"
          className="qv-section-quiet"
          hidesTitleFromAssistant
        >
          {!isNew && (
            <HintText>Image changes apply to new content. Saved images stay unchanged.</HintText>
          )}
          <ImageOptionsEditor
            value={readImageOptions(values)}
            onChange={change}
            guidance={guidance}
            onRefresh={onRefreshGuidance}
            disabled={disabled}
            purpose="event"
            texts={EVENT_WORDS}
            maxInstructions={1000}
            maxReferences={24}
          />
        </Section>
      )}
    </>
  )
}

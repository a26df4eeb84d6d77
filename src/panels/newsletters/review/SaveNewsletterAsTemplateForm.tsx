/*
 * Asks for a name and saves the open draft's design under it, through `saveNewsletterAsTemplate`.
 * After success it shows a message and announces the change to `newsletters`, which reloads the
 * data that listens for it.
 */
import { emitResourceChanged } from '../../../kit/context/index.ts'
import { useForm } from '../../../kit/data/index.ts'
import {
  Button,
  HintText,
  ActionError,
  Section,
  TextField,
  useToast,
} from '../../../kit/ui/index.ts'
import { saveNewsletterAsTemplate, type Draft } from './review.ts'

interface SaveAsTemplateProps {
  draft: Draft
  /**
   * Whether saving as a template is disabled. It is also disabled until a proposed image has been
   * applied, because the template wouldn't contain the image.
   */
  disabled: boolean
}

export function SaveNewsletterAsTemplateForm({ draft, disabled }: SaveAsTemplateProps) {
  const toast = useToast()
  // The steps after the request only run if it succeeds. On failure there is no toast and no
  // reload, and the error appears above the button.
  const form = useForm(
    { name: '' },
    async ({ name }) => {
      const { message } = await saveNewsletterAsTemplate(draft, name)
      // The service's message can be empty, in which case the fixed text is shown.
      toast(message || 'Saved as a template.')
      emitResourceChanged(['newsletters'])
      // Hands back an empty name instead of the submitted one, because the next template needs a
      // name of its own.
      return { name: '' }
    },
    { createsRecord: true },
  )
  return (
    <Section title="Save this newsletter design as a reusable template">
      <form className="qv-newsletters-form" onSubmit={form.submit}>
        <TextField {...form.field('name')} label="New template name" maxLength={190} />
        <HintText>
          Includes the images already applied to this draft. Select the new template in Templates to
          use it for future newsletters.
        </HintText>
        <ActionError>{form.error}</ActionError>
        <div>
          <Button
            type="submit"
            busy={form.saving}
            disabled={disabled || form.values.name.trim() === ''}
          >
            Save reusable template
          </Button>
        </div>
      </form>
    </Section>
  )
}

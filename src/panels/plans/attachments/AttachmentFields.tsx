import type { Form } from '../../../kit/data/index.ts'
import { HelpTrigger, SelectField, TextField } from '../../../kit/ui/index.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import type { LinkFields } from './requests.ts'

export interface AttachmentValues {
  resourceRole: string
  resourceLabel: string
}

/** Fields that every attachment has, whether it's a file or a link. */
export const AttachmentFields = ({ form }: { form: Pick<Form<AttachmentValues>, 'field'> }) => (
  <>
    <SelectField
      label="Role"
      options={ROLES}
      {...form.field('resourceRole')}
      beside={
        <HelpTrigger title="About this link">
          Removing this link keeps the original file.
        </HelpTrigger>
      }
    />
    <TextField
      label="Display label (optional)"
      placeholder="Use the file name by default"
      maxLength={255}
      {...form.field('resourceLabel')}
    />
  </>
)

const ROLES = ['source', 'generated', 'reference', 'handout'].map((value) => ({
  value,
  label: titleCaseKey(value),
}))

export const toLinkFields = ({ resourceRole, resourceLabel }: AttachmentValues): LinkFields => ({
  link_role: resourceRole,
  label: resourceLabel.trim() || null,
})

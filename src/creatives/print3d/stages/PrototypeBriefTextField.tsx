import { TextAreaField, TextField } from '../../../kit/ui/index.ts'
import { CAD_BRIEF_FIELDS, type PrototypeBrief } from '../prototype.ts'
import { usePrototypeBriefField } from '../usePrototype.ts'

/** The fields of the design brief that contain free text. */
type FreeTextFieldName = {
  [Name in keyof PrototypeBrief]-?: string extends NonNullable<PrototypeBrief[Name]> ? Name : never
}[keyof PrototypeBrief]

interface BriefTextFieldProps {
  name: FreeTextFieldName
  label: string
  /**
   * The name by which the assistant refers to this field. Defaults to `name` with the prefix
   * `cad_brief_`.
   */
  assistantFieldName?: string
  limit: number
  /** Number of lines that the field shows. Leave it out for a single-line field. */
  rows?: number
  placeholder?: string
}

/** A text field for the design brief of a 3D prototype. */
export function PrototypeBriefTextField(props: BriefTextFieldProps) {
  const { name, label, limit, rows, placeholder, assistantFieldName = `cad_brief_${name}` } = props
  const [value = '', setValue] = usePrototypeBriefField(name)
  const fieldProps = {
    label,
    assistantFieldName,
    placeholder,
    maxLength: limit,
    value,
    onChange: (text: string) => setValue(text),
  }
  return rows ? <TextAreaField rows={rows} {...fieldProps} /> : <TextField {...fieldProps} />
}

/**
 * Fields for the purpose and the fit of an object for 3D printing. The description isn't included,
 * because it has its own field.
 */
export const BriefQuestions = () =>
  CAD_BRIEF_FIELDS.filter(({ key }) => key !== 'description').map(({ key, label, limit, hint }) => (
    <PrototypeBriefTextField
      key={key}
      name={key}
      label={label}
      limit={limit}
      placeholder={hint}
      rows={2}
    />
  ))

import { TextAreaField, TextField } from '../../../kit/ui/index.ts'
import { CAD_BRIEF_FIELDS, type PrintBrief } from '../prototype.ts'
import { usePrintBrief } from '../usePrints.ts'

type TextName = {
  [Name in keyof PrintBrief]-?: string extends NonNullable<PrintBrief[Name]> ? Name : never
}[keyof PrintBrief]

interface BriefTextFieldProps {
  name: TextName
  label: string
  /** What the assistant calls it, where that isn't the name. */
  field?: string
  limit: number
  /** One line without them. */
  rows?: number
  placeholder?: string
}

/** A text of the brief. */
export function BriefTextField(props: BriefTextFieldProps) {
  const { name, label, limit, rows, placeholder, field = `cad_brief_${name}` } = props
  const [value = '', edit] = usePrintBrief(name)
  const rest = {
    label,
    field,
    placeholder,
    maxLength: limit,
    value,
    onChange: (typed: string) => edit(typed),
  }
  return rows ? <TextAreaField rows={rows} {...rest} /> : <TextField {...rest} />
}

/** The questions about its purpose and fit; the description stands elsewhere. */
export const BriefQuestions = () =>
  CAD_BRIEF_FIELDS.filter(({ key }) => key !== 'description').map(({ key, label, limit, hint }) => (
    <BriefTextField key={key} name={key} label={label} limit={limit} placeholder={hint} rows={2} />
  ))

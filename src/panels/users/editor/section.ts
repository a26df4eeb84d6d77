import type { Form } from '../../../kit/data/index.ts'
import type { UserEditorData, UserForm } from '../userForm.ts'

export interface SectionProps {
  form: Form<UserForm>
  data: UserEditorData
  /** ID of the user who is being edited. Null for a new user. */
  userId: number | null
}

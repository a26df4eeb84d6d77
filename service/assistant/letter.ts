import { ACCOUNT } from '../company/company.ts'

export const letterTo = (name: string, text: string) =>
  `Dear ${name},\n\n${text}\n\nKind regards\n${ACCOUNT.name}`

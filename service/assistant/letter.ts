import { ACCOUNT } from '../company/company.ts'

export const createLetter = (name: string, text: string) =>
  `Dear ${name},\n\n${text}\n\nBest regards\n${ACCOUNT.name}`

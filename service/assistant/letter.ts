/*
 * Wraps a text in a greeting and the account holder's signature.
 */
import { ACCOUNT } from '../company/company.ts'

export const createLetter = (recipientName: string, text: string) =>
  `Dear ${recipientName},\n\n${text}\n\nBest regards,\n${ACCOUNT.name}`

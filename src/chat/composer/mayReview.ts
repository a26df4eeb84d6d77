import { session } from '../../lib/session.ts'

/** Reviews are for those who work for the business. */
export const mayReview = (): boolean => (session().role ?? 'client') !== 'client'

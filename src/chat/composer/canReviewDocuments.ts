import { session } from '../../lib/session.ts'

/** Document reviews aren't available to clients. */
export const canReviewDocuments = (): boolean => (session().role ?? 'client') !== 'client'

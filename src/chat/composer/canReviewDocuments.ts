import { getSession } from '../../lib/session.ts'

/** Returns whether the user can start document reviews. Everyone except clients can. */
export const canReviewDocuments = (): boolean => (getSession().role ?? 'client') !== 'client'

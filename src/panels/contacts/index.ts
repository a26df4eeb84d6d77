import { lazyPiece } from '../../kit/ui/lazyPiece.tsx'

const nothing = () => null

/** Takes a list of people elsewhere: `<ContactsExportShare filters={{ source: 'leads' }} />`. */
export const ContactsExportShare = lazyPiece(() => import('./exchange/ExportShare.tsx'), nothing)

/** Whether the user is told at once when a person writes: `<PersonAlertPreference type="lead" id={7} />`. */
export { default as PersonAlertPreference } from './alerts/PersonAlertPreference.tsx'

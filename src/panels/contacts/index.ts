import { lazyPiece } from '../../kit/ui/lazyPiece.tsx'

const nothing = () => null

/**
 * Button for exporting a list of people: `<ContactsExportShare filters={{ source: 'leads' }} />`.
 */
export const ContactsExportShare = lazyPiece(() => import('./exchange/ExportShare.tsx'), nothing)

/**
 * Turns immediate alerts for a person on or off: `<PersonAlertPreference type="lead" id={7} />`.
 */
export { default as PersonAlertPreference } from './alerts/PersonAlertPreference.tsx'

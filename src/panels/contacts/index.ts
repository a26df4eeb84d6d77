import { lazyComponent } from '../../kit/ui/lazyComponent.tsx'

const renderNothing = () => null

/**
 * Button for exporting a list of people: `<ContactsExportShare filters={{ source: 'leads' }} />`.
 */
export const ContactsExportShare = lazyComponent(
  () => import('./exchange/ExportShare.tsx'),
  renderNothing,
)

/**
 * Turns immediate alerts for a person on or off: `<PersonAlertPreference type="lead" id={7} />`.
 */
export { default as PersonAlertPreference } from './alerts/PersonAlertPreference.tsx'

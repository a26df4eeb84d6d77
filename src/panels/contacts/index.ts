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
 * Switch that turns immediate alerts for messages and calls from a person on or off:
 * `<PersonAlertPreference type="lead" id={7} />`.
 */
export { default as PersonAlertPreference } from './alerts/PersonAlertPreference.tsx'

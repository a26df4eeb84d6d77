import { lazySection } from '../../kit/ui/index.ts'

export { CallAvailabilitySettings } from './availability/CallAvailabilitySettings.tsx'
export { LiveTransferNumbers } from './availability/LiveTransferNumbers.tsx'
export { PhoneAssistantStatus } from './availability/PhoneAssistantStatus.tsx'

/**
 * Company-wide request settings, for the Workflows panel:
 * `<CompanyRequestSettings host={host} focus={{ section: 'crm', revision }} onSaved={…} />`
 */
export const CompanyRequestSettings = lazySection(() => import('./setup/CompanySettings.tsx'))

export {
  isConnected,
  listIntegrations,
  loadCatalogue,
  type Integration,
  type IntegrationCatalogue,
  type IntegrationRecord,
} from './catalogue.ts'
export { loadZohoPeopleStatus, type ZohoPeopleStatus } from './zoho-people/zohoPeople.ts'

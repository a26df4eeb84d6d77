export { loadZohoPeopleStatus, type ZohoPeopleStatus } from './zoho-people/zohoPeople.ts'

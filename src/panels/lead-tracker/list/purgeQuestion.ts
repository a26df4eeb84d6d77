export const getPurgeQuestion = (count: number) =>
  `Permanently delete ${count} local lead(s)? CRM and Contacts records remain. This cannot be undone.`

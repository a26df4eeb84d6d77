export const getPermanentDeleteConfirmationText = (leadCount: number) =>
  `Permanently delete ${leadCount} local lead(s)? CRM and Contacts records remain. This cannot be undone.`

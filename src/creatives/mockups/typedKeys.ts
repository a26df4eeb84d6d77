/** What is to be changed about the open mockup. */
export const CHANGES = 'qv_mockup_changes_'

/** What is typed about a design that is wanted. */
export const DESIGN_BRIEF = 'qv_creative_brief_'

/** What is typed about a picture that is wanted. */
export const ARTWORK_PROMPT = 'qv_creative_artwork_'
/** What the selected objects are to be called among the components. */
export const COMPONENT_NAME = 'qv_creative_component_'

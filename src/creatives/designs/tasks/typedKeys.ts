/** What is typed about a picture that is wanted. */
export const ARTWORK_PROMPT = 'qv_creative_artwork_'

export * from './links.ts'
export * from './serviceUrls.ts'

export * from './isLinkAllowedInText.ts'
export * from './links.ts'
export * from './serviceUrls.ts'
export * from './websiteUrls.ts'

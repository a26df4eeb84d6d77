/** Optional features that the account's owner can turn on for clients. */
export const CLIENT_CAPABILITIES = [
  {
    key: 'image_generation',
    label: 'Image Generation',
    description:
      'Clients can generate AI images from text descriptions. Useful for design agencies, architecture firms, and creative collaboration. Generated images are visible to your team.',
  },
  {
    key: 'video_generation',
    label: 'Video Generation',
    description:
      'Clients can generate short AI video clips. Rarely needed — enable only if your workflow involves client-generated video content.',
  },
  {
    key: 'code_generation',
    label: 'Code Sandbox',
    description:
      'Clients can execute code, test scripts, and generate files via the code sandbox. Useful for tech consulting firms where clients review or prototype code.',
  },
  {
    key: 'seo_tools',
    label: 'SEO Tools',
    description:
      'Clients can generate keywords, meta descriptions, and content optimization suggestions. Useful for marketing agencies where clients brainstorm SEO strategy.',
  },
  {
    key: 'web_search',
    label: 'Web Search',
    description:
      'Clients can search the web for current information. Enable if clients need to research topics or look up references during project discussions.',
  },
] as const

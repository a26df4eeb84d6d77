export const CREATE_IN_CHAT =
  'Help me design a complete interactive HTML mockup of a website or app. Let’s discuss the screens, visual style and behavior first, then create a click-through preview in chat. Ask before saving it to Creatives → Web & App MockUps.'

/** Instructions for the assistant about the tab for clickable mockups. */
export const GUIDANCE =
  'Private HTML prototypes, stored with their editable source and immutable design revisions. Use creative_inspect first; creative_update with prototype_request stages proposed HTML. Never edit the current HTML through Files. Ask for approval before accept. Designer changes are not working HTML until regenerated and accepted. Use the chosen screen ids only when asked for.'

export const getMockupRevisionPrompt = (title: string, id: number, revision: number) =>
  `Let’s revise the interactive prototype “${title}”. Inspect design ${id}, revision ${revision}, including its current/proposed HTML, editable source and screen map. Discuss my changes, then stage an update with prototype_request. Keep the working HTML until I approve it.`

export const getMockupCodePrompt = (title: string, id: number, revision: number) =>
  `Use the accepted interactive prototype “${title}” (design ${id}, revision ${revision}) as the specification. Help me implement matching code. Ask which framework and backend I want, then inspect and preserve all screens, behaviors and visual choices. Do not overwrite the approved prototype or claim deployment.`

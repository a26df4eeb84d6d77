import type { Bootstrap, Role } from './session.ts'

/** What stands in the field when the user asks for an image. */
export const IMAGE_PROMPT_PREFIX = 'Generate an image of '

/** Clients need a grant of their own. */
export const canUseImageGeneration = (role: Role, access: Bootstrap['clientToolAccess']): boolean =>
  role !== 'client' || access?.['image_generation'] === true

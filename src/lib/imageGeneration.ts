import type { SessionData, Role } from './session.ts'

/**
 * Beginning of a prompt that is inserted into the message field when the user chooses to generate
 * an image.
 */
export const IMAGE_PROMPT_PREFIX = 'Generate an image of '

/**
 * Returns whether the user can generate images. Users with the role "client" need a separate
 * permission.
 */
export const canUseImageGeneration = (
  role: Role,
  toolAccess: SessionData['clientToolAccess'],
): boolean => role !== 'client' || toolAccess?.['image_generation'] === true

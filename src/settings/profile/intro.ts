/*
 * Supplies the fixed hint texts for the profile: what it is, how to start and an example question.
 */
import type { HintContent } from '../../kit/ui/index.ts'

export const HINT: HintContent = {
  tool: 'my-profile',
  what: 'What Quorvin knows about you and what it’s allowed to do for you.',
  how: 'Fill out your profile to get more helpful answers. Connect your email and calendar, and choose which updates you want.',
  ask: '“What do you know about me, and how do you know it?”',
}

/*
 * Answers broad questions about the day by passing the turn and the briefing's intro to
 * listTodaysAndUrgentRecords.
 */
import { listTodaysAndUrgentRecords } from '../../assistant/searchAllTopics.ts'
import type { Skill } from '../../assistant/skills.ts'
import { createSampleBriefing } from './sample.ts'

/**
 * The pattern must match the whole message, so a longer question that merely contains these words
 * is left alone.
 */
const skills: Skill[] = [
  {
    example: 'What needs my attention right now?',
    pattern:
      /^(?:what needs my attention(?: right now| today)?|(?:good morning! )?what should i know before i start|(?:help me )?plan my day|what can you help me with this week|what(?:[’']s| is) (?:new|open|going on)(?: today| right now)?)$/i,
    answer: (turn) => listTodaysAndUrgentRecords(turn, createSampleBriefing().intro),
  },
]
export default skills

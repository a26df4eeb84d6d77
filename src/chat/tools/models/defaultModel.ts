/*
 * Determines the model id that a chat starts with, from the user's preference and a table of
 * retired models. The table is keyed by successor, so a lookup searches the lists and returns the
 * key of the one that contains the id.
 */
import { getSession } from '../../../lib/session.ts'

const DEFAULT_MODEL = 'gpt-5.6-luna'

/** Retired models, by the model that has replaced them. */
const RETIRED: Readonly<Record<string, readonly string[]>> = {
  'gpt-5.6-luna': [
    'gpt-5.5-chat-latest',
    'gpt-5.3-chat-latest',
    'gpt-5.4-mini',
    'gpt-3.5-turbo',
    'gpt-4o',
    'gpt-4o-mini',
    'gpt-4-turbo',
    'gpt-4-vision-preview',
    'chatgpt-4o-latest',
    'gpt-4.1',
    'gpt-4.1-mini',
    'gpt-4.1-nano',
    'gpt-5',
    'gpt-5-fast',
    'gpt-5-mini',
    'gpt-5.2-chat-latest',
  ],
  'gpt-5.6-terra': ['gpt-5.5', 'gpt-5.4', 'gpt-5-thinking', 'gpt-5.2', 'o1-mini'],
  'gpt-5.6-sol': ['gpt-5.5-pro', 'gpt-5.4-pro', 'gpt-5.2-pro'],
  'claude-sonnet-4-6': [
    'claude-sonnet-4-5-20250929',
    'claude-sonnet-4-20250514',
    'claude-3-5-sonnet',
  ],
  'claude-opus-4-8': [
    'claude-opus-4-5-20251101',
    'claude-opus-4-6',
    'claude-opus-4-7',
    'claude-3-opus',
  ],
  'gemini-3.1-pro-preview': ['gemini-3-pro-preview', 'gemini-2.5-pro'],
  'gemini-3.5-flash': ['gemini-3-flash-preview', 'gemini-2.0-flash'],
  'gemini-3.1-flash-lite': ['gemini-3.1-flash-lite-preview'],
  'gemini-3.1-flash-image': [
    'gemini-3.1-flash-image-preview',
    'gemini-3-pro-image-preview',
    'gemini-2.0-flash-preview-image-generation',
    'imagen-3.0-generate-002',
  ],
  'qv-1': ['deepseek-chat'],
  'qv-2': ['deepseek-reasoner'],
  'gpt-image-2': ['dall-e-3', 'dall-e-2'],
}

/**
 * Returns the user's preferred model, or its successor if it was retired. Used until the service
 * has returned the current choice.
 */
export function resolveDefaultModel(preferred = getSession().user?.preferred_model): string {
  // An empty preference also leads to the default, because "||" skips it.
  const model = preferred || DEFAULT_MODEL
  // Takes a single step: "gpt-4o" is found under "gpt-5.6-luna", which is returned as is. When a
  // successor is itself retired, its whole list must therefore move to the new key.
  const successor = Object.keys(RETIRED).find((current) => RETIRED[current]?.includes(model))
  return successor ?? model
}

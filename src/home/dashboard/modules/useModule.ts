import { createRequiredContext } from '../../../kit/data/index.ts'
import type { Module } from './moduleData.ts'

/** Provides components with the module that they belong to. */
export const [ModuleContext, useModule] = createRequiredContext<Module & { name: string }>(
  'ModuleContext',
)

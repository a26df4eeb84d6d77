import type { DesignFormatKey } from '../../document/formats.ts'

interface StarterTemplatesProps {
  category: DesignFormatKey
  onCategory: (category: DesignFormatKey) => void
}

export function StarterTemplates(_: StarterTemplatesProps) {
  return null
}

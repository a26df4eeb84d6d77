import type { ComponentProps } from 'react'
import { Card } from '../../kit/ui/index.ts'
import './programs.css'

/** Card for a newsletter, template or program. All text below its title is small and muted. */
export const PublicationCard = (props: Omit<ComponentProps<typeof Card>, 'className'>) => (
  <Card {...props} className="qv-publication" />
)

import { LoaderCircle } from 'lucide-react'
import type { Ref } from 'react'
import './spinner.css'

/**
 * A rotating icon for something that is in progress. Screen readers ignore it, so there has to be a
 * text next to it.
 */
export const Spinner = ({ ref }: { ref?: Ref<SVGSVGElement> | undefined }) => (
  <LoaderCircle ref={ref} className="qv-spinner" size={20} strokeWidth={1.8} aria-hidden="true" />
)

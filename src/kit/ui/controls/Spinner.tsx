import { LoaderCircle } from 'lucide-react'
import type { Ref } from 'react'
import './spinner.css'

/** Screen readers ignore the spinner, so there has to be a text next to it. */
export const Spinner = ({ ref }: { ref?: Ref<SVGSVGElement> | undefined }) => (
  <LoaderCircle ref={ref} className="qv-spinner" size={20} strokeWidth={1.8} aria-hidden="true" />
)

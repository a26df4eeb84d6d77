import { LoaderCircle } from 'lucide-react'
import type { Ref } from 'react'
import './spinner.css'

/** Beside words that say what is going on: it is silent itself. */
export const Spinner = ({ ref }: { ref?: Ref<SVGSVGElement> | undefined }) => (
  <LoaderCircle ref={ref} className="qv-spinner" size={20} strokeWidth={1.8} aria-hidden="true" />
)

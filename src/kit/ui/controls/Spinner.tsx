import { LoaderCircle } from 'lucide-react'
import './spinner.css'

/** Beside words that say what is going on: it is silent itself. */
export const Spinner = () => (
  <LoaderCircle className="qv-spinner" size={20} strokeWidth={1.8} aria-hidden="true" />
)

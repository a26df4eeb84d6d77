import { CreativeTaskHeader } from '../../kit/CreativeTaskHeader.tsx'

/** Lets pages and objects move. */
export default function Animation() {
  return <CreativeTaskHeader section="Animation" />
}

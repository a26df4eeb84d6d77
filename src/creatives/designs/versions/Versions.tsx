import { CreativeTaskHeader } from '../../kit/CreativeTaskHeader.tsx'

/** The saved versions of the open design. */
export default function Versions() {
  return <CreativeTaskHeader section="Versions" />
}

import { useOpenDesignState } from '../panel/useStudio.ts'
import { DesignLibrary } from './library/DesignLibrary.tsx'
import { CurrentDesignView } from './CurrentDesignView.tsx'

/** Shows the open design or, if none is open, the list of saved designs. */
export default function Designs() {
  const isOpen = useOpenDesignState(({ document }) => document !== null)
  return isOpen ? <CurrentDesignView /> : <DesignLibrary />
}

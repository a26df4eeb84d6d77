import { useOpenDesignState } from '../../panel/useStudio.ts'

/**
 * Returns whether a design is open whose latest version is saved and displayed. Only such a design
 * can become a template.
 */
export const useIsOpenDesignSaved = (): boolean =>
  useOpenDesignState(
    ({ saved, dirty, viewedVersion }) => saved !== null && !dirty && !viewedVersion,
  )

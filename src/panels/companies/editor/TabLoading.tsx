import { Skeleton } from '../../../kit/ui/index.ts'

/** Stands in for a tab whose code is on its way. */
export const TabLoading = () => <Skeleton shape="text" />

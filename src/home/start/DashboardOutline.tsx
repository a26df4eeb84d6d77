import { Skeleton } from '../../kit/ui/index.ts'

/** Stands where the modules come. */
export const DashboardOutline = () => (
  <div className="qv-dashboard-outline">
    <Skeleton shape="cards" count={3} label="Loading the dashboard…" />
  </div>
)

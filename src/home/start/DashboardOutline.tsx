import { Skeleton } from '../../kit/ui/index.ts'

/** Placeholder for the dashboard's modules. */
export const DashboardOutline = () => (
  <div className="qv-dashboard-outline">
    <Skeleton shape="cards" count={3} label="Loading the dashboard…" />
  </div>
)

import { shellAssetUrl } from '../../../lib/urls.ts'

/** A picture for an `EmptyState` with enough room: `icon={<EmptyPicture />}`. */
export const EmptyPicture = ({ size = 120 }: { size?: number }) => (
  <img
    src={shellAssetUrl('/images/tool-heroes/service-requests-empty.153ds.webp')}
    width={size}
    height={size}
    alt=""
  />
)

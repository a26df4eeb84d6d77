import { shellAssetUrl } from '../../../lib/urls.ts'

/** The picture of an `EmptyState` that has the place for one: `icon={<EmptyPicture />}`. */
export const EmptyPicture = ({ size = 120 }: { size?: number }) => (
  <img
    src={shellAssetUrl('/images/tool-heroes/service-requests-empty.153ds.webp')}
    width={size}
    height={size}
    alt=""
  />
)

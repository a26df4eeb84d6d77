import { uuid } from '../../lib/ids.ts'
import { RANGES } from '../document/limits.ts'
import { clearTextLayout, copyObjects } from '../document/pages.ts'
import type { DesignElement, DesignPage, ItemAnimation, MotionPose } from '../document/records.ts'

const [SMALLEST, LARGEST] = RANGES.fontSize

/** A copy of a page in another format, with everything on it in its place. */
export function resizePage(
  { width: before, height: heightBefore, background, animation, editor, elements }: DesignPage,
  width: number,
  height: number,
  title: string,
): DesignPage {
  const scale: Scale = { x: width / before, y: height / heightBefore }
  const guides = editor?.guides?.map((guide) => ({
    ...guide,
    id: uuid(),
    position: guide.position * scale[guide.axis],
  }))
  return {
    ...{ title, width, height, background },
    ...(animation !== undefined && { animation }),
    ...(editor && { editor: { ...editor, ...(guides && { guides }) } }),
    elements: copyObjects(elements).map((object) => stretch(object, scale)),
  }
}

interface Scale {
  x: number
  y: number
}

function stretch(object: DesignElement, scale: Scale): DesignElement {
  const { animation } = object
  const stretched = {
    ...object,
    x: object.x * scale.x,
    y: object.y * scale.y,
    width: object.width * scale.x,
    height: object.height * scale.y,
    ...(animation && { animation: stretchAnimation(animation, scale) }),
  }
  if (stretched.type === 'image') return { ...stretched, image_fit: 'cover' }
  if (stretched.type !== 'text') return stretched
  const size = (stretched.font_size || 24) * Math.min(scale.x, scale.y)
  const font_size = Math.max(SMALLEST, Math.min(LARGEST, size))
  return clearTextLayout({ ...stretched, font_size, wrap: true })
}

const stretchAnimation = ({ from, to, ...rest }: ItemAnimation, scale: Scale): ItemAnimation => ({
  ...rest,
  ...(from && { from: stretchPose(from, scale) }),
  ...(to && { to: stretchPose(to, scale) }),
})

const stretchPose = (pose: MotionPose, scale: Scale): MotionPose => ({
  ...pose,
  x: (pose.x ?? 0) * scale.x,
  y: (pose.y ?? 0) * scale.y,
})

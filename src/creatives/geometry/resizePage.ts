import { createUuid } from '../../lib/ids.ts'
import { LIMITS, RANGES } from '../document/limits.ts'
import { clearTextLayout, copyObjectsWithNewIds } from '../document/pages.ts'
import type { DesignElement, DesignPage, ItemAnimation, MotionPose } from '../document/records.ts'
import { clamp } from './boxes.ts'

/**
 * Copies a page and changes its width and height. All objects are scaled and keep their relative
 * positions, as far as the limits for positions and sizes allow it.
 */
export function resizePage(
  { width: widthBefore, height: heightBefore, background, animation, editor, elements }: DesignPage,
  width: number,
  height: number,
  title: string,
): DesignPage {
  const scale: Scale = { x: width / widthBefore, y: height / heightBefore }
  const guides = editor?.guides?.map((guide) => ({
    ...guide,
    id: createUuid(),
    position: clamp(guide.position * scale[guide.axis], RANGES.guide),
  }))
  return {
    ...{ title: title.slice(0, LIMITS.title), width, height, background },
    ...(animation !== undefined && { animation }),
    ...(editor && { editor: { ...editor, ...(guides && { guides }) } }),
    elements: copyObjectsWithNewIds(elements).map((object) => stretchObject(object, scale)),
  }
}

interface Scale {
  x: number
  y: number
}

function stretchObject(object: DesignElement, scale: Scale): DesignElement {
  const { animation } = object
  const stretched = {
    ...object,
    x: clamp(object.x * scale.x, RANGES.position),
    y: clamp(object.y * scale.y, RANGES.position),
    width: clamp(object.width * scale.x, RANGES.size),
    height: clamp(object.height * scale.y, RANGES.size),
    ...(animation && { animation: scaleAnimationOffsets(animation, scale) }),
  }
  if (stretched.type === 'image') return { ...stretched, image_fit: 'cover' }
  if (stretched.type !== 'text') return stretched
  const font_size = clamp((stretched.font_size || 24) * Math.min(scale.x, scale.y), RANGES.fontSize)
  return clearTextLayout({ ...stretched, font_size, wrap: true })
}

const scaleAnimationOffsets = (
  { from, to, ...rest }: ItemAnimation,
  scale: Scale,
): ItemAnimation => ({
  ...rest,
  ...(from && { from: scalePoseOffset(from, scale) }),
  ...(to && { to: scalePoseOffset(to, scale) }),
})

const scalePoseOffset = (pose: MotionPose, scale: Scale): MotionPose => ({
  ...pose,
  x: clamp((pose.x ?? 0) * scale.x, RANGES.poseOffset),
  y: clamp((pose.y ?? 0) * scale.y, RANGES.poseOffset),
})

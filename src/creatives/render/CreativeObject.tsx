import { memo, type SVGAttributes } from 'react'
import type { DesignElement, PathElement } from '../document/records.ts'
import { ObjectImage } from './ObjectImage.tsx'
import { ObjectText } from './ObjectText.tsx'
import { pathToSvgD, strokeDashArray } from './strokes.ts'

/** Where an object lies on its page, for the group around it: a move changes nothing else. */
export const placeOf = ({ x, y, width, height, rotation, opacity }: DesignElement) => ({
  transform: `translate(${x} ${y})${rotation ? ` rotate(${rotation} ${width / 2} ${height / 2})` : ''}`,
  opacity: opacity ?? 1,
})

/** One object, around its own origin. */
export const CreativeObject = memo(({ object }: { object: DesignElement }) => (
  <>
    <ObjectBody object={object} />
    <ObjectBorder object={object} />
  </>
))
CreativeObject.displayName = 'CreativeObject'

function ObjectBody({ object }: { object: DesignElement }) {
  switch (object.type) {
    case 'rect':
    case 'ellipse':
      return <Outline object={object} fill={paintOf(object)} />
    case 'path':
      return <ObjectPath object={object} />
    case 'image':
      return <ObjectImage object={object} />
    case 'text':
      return <ObjectText object={object} />
  }
}

function ObjectPath({ object }: { object: PathElement }) {
  const { closed, stroke, stroke_width, dash, gap } = object.path
  return (
    <path
      d={pathToSvgD(object)}
      fill={closed ? paintOf(object) : 'none'}
      stroke={stroke}
      strokeWidth={stroke_width}
      strokeDasharray={strokeDashArray(dash, gap)}
      {...ROUND}
    />
  )
}

function ObjectBorder({ object }: { object: DesignElement }) {
  const { border } = object
  if (!border) return null
  return (
    <Outline
      object={object}
      fill="none"
      stroke={border.color}
      strokeWidth={border.width}
      strokeDasharray={strokeDashArray(border.dash, border.gap)}
      pointerEvents="none"
      {...ROUND}
    />
  )
}

const ROUND = { strokeLinecap: 'round', strokeLinejoin: 'round' } as const

const paintOf = ({ fill, fill_enabled }: DesignElement) => (fill_enabled === false ? 'none' : fill)

type OutlineProps = { object: DesignElement } & SVGAttributes<SVGElement>

function Outline({ object, ...look }: OutlineProps) {
  const { type, width, height } = object
  if (type === 'ellipse')
    return <ellipse cx={width / 2} cy={height / 2} rx={width / 2} ry={height / 2} {...look} />
  const radius = 'radius' in object ? object.radius : 0
  return <rect width={width} height={height} rx={radius} {...look} />
}

import { describe, expect, test } from 'vitest'
import { changeShape, changeUnits, newCadDocument, normalizeCadDocument } from './prototype.ts'

describe('units', () => {
  test('change the numbers of a shape, never its size or its sides', () => {
    const inches = changeUnits(newCadDocument('tube'), 'in')
    expect(inches.parameters).toMatchObject({
      diameter: expect.closeTo(30 / 25.4),
      segments: 64,
    })
    expect(changeUnits(inches, 'mm').parameters['diameter']).toBeCloseTo(30)
    expect(changeShape(inches, 'tray').parameters).toMatchObject({
      width: expect.closeTo(80 / 25.4),
    })
  })

  test('of a model say how it is read, and leave all else', () => {
    const model = { ...newCadDocument(), mesh_file_id: 7 }
    expect(changeUnits(model, 'in')).toEqual({ ...model, units: 'in' })
  })
})

test('an older prototype is made whole and keeps what is unknown here', () => {
  const stored = { schema: 'qv_creative_cad_v1', notes: null, tolerance: 0.2 }
  const brief = { reference_mode: null, description: 7, target_height_mm: 90, colour: { a: 1 } }
  expect(normalizeCadDocument(stored)).toMatchObject({
    notes: '',
    design_brief: {},
    references: [],
    tolerance: 0.2,
  })
  expect(normalizeCadDocument({ ...stored, design_brief: brief }).design_brief).toEqual({
    target_height_mm: 90,
    colour: { a: 1 },
  })
})

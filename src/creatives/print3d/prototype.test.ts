/*
 * Checks that converting units keeps the size of simple shapes but leaves imported models alone,
 * and that reading stored data repairs known fields without losing unknown ones.
 */
import { describe, expect, test } from 'vitest'
import {
  changePrototypeShape,
  convertPrototypeUnits,
  newCadDocument,
  normalizeCadDocument,
} from './prototype.ts'

describe('changing the units', () => {
  test('changing the units of a 3D prototype keeps the physical size of a simple shape', () => {
    const inches = convertPrototypeUnits(newCadDocument('tube'), 'in')
    // The diameter becomes 30 / 25.4, about 1.18 inches, while `segments` is a count and stays 64.
    expect(inches.parameters).toMatchObject({
      diameter: expect.closeTo(30 / 25.4),
      segments: 64,
    })
    expect(convertPrototypeUnits(inches, 'mm').parameters['diameter']).toBeCloseTo(30)
    // A new shape's default sizes must follow the current units: 80 mm becomes about 3.15 inches.
    expect(changePrototypeShape(inches, 'tray').parameters).toMatchObject({
      width: expect.closeTo(80 / 25.4),
    })
  })

  test('changing the units of an imported 3D model doesn’t convert its coordinates', () => {
    const model = { ...newCadDocument(), mesh_file_id: 7 }
    expect(convertPrototypeUnits(model, 'in')).toEqual({ ...model, units: 'in' })
  })
})

test('normalizeCadDocument adds missing fields and keeps unknown ones', () => {
  const stored = { schema: 'qv_creative_cad_v1', notes: null, tolerance: 0.2 }
  const brief = { reference_mode: null, description: 7, target_height_mm: 90, colour: { a: 1 } }
  expect(normalizeCadDocument(stored)).toMatchObject({
    notes: '',
    design_brief: {},
    references: [],
    tolerance: 0.2,
  })
  // Unusable values in the brief are dropped, whereas `notes: null` above becomes an empty string.
  expect(normalizeCadDocument({ ...stored, design_brief: brief }).design_brief).toEqual({
    target_height_mm: 90,
    colour: { a: 1 },
  })
})

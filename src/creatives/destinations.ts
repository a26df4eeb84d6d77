import { toFields, type Reader } from '../lib/read.ts'

/**
 * Reads the places that a copy can be saved to. The response has one list for each kind of place,
 * either at the top level or in `destinations`.
 */
export const createDestinationsReader =
  <Lists>(read: Reader<Lists>): Reader<Lists> =>
  (answer) =>
    read(toFields(answer)['destinations'] ?? answer)

import { toObjectOrEmpty, type Reader } from '../lib/read.ts'

/**
 * Creates a reader for responses that list the places to which a design can be copied. A response
 * has one list for each kind of place, either at the top level or in `destinations`.
 */
export const createDestinationsReader =
  <Lists>(read: Reader<Lists>): Reader<Lists> =>
  (answer) =>
    read(toObjectOrEmpty(answer)['destinations'] ?? answer)

import { toObjectOrEmpty, parseNumericId, toTextOrEmpty, type Fields } from '../lib/read.ts'
import { creativesApi } from './api.ts'

/** Requests a generated file, such as an export, which the service saves to My Files. */
export const requestGeneratedFile = async (path: string, body: object, errorMessage: string) =>
  createFileResponseReader(errorMessage)(
    await creativesApi(path, body, {
      takesLong: true,
      isSuccess: isFileRequestSuccessfulOrPending,
    }),
  )

/**
 * Returns whether a request for a generated file may still succeed, or already has.
 * `success: false` alone doesn't mean that it has failed.
 */
export const isFileRequestSuccessfulOrPending = ({ status, retryable }: Fields): boolean =>
  status !== 'failed' && retryable !== true

/**
 * Creates a reader for responses about a file that the service has saved to My Files. It throws if
 * there is no file, with `errorMessage` if the service gives no reason.
 */
export const createFileResponseReader =
  (errorMessage: string) =>
  (answer: object): { file: number; message: string } => {
    const { success, file_id, message, response, error } = toObjectOrEmpty(answer)
    const file = parseNumericId(file_id)
    const serviceMessage = toTextOrEmpty(message) || toTextOrEmpty(response)
    if (success !== true || !file)
      throw new Error(serviceMessage || toTextOrEmpty(error) || errorMessage)
    return { file, message: serviceMessage }
  }

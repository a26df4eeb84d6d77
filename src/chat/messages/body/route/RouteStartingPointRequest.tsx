import { alertUser } from '../../../../kit/page/browserDialogs.ts'
import type { SendInput } from '../../../engine/contract.ts'
import { getDeviceLocation } from '../../../engine/sending/location.ts'
import type { ToolMeta } from '../../../engine/records.ts'
import { useChatStore } from '../../../useChatState.tsx'
import { StartingPointChooser } from './StartingPointChooser.tsx'

interface StartingPointProps {
  request: NonNullable<ToolMeta['travel_location_required']>
}

/**
 * Asks for the starting point of a route, and then sends the user's question again, together with
 * the starting point.
 */
export function RouteStartingPointRequest({ request }: StartingPointProps) {
  const chat = useChatStore()
  const { original_request: question, approximate_label: place } = request
  const sendRouteQuestion = async (input: SendInput) => {
    if ((await chat.send(input).accepted) === 'previous-still-sending') alertUser(IS_SENDING)
  }
  const sendQuestionWithDeviceLocation = async () => {
    const { visitCount } = chat.getState()
    const location = await getDeviceLocation()
    // Don't send the question if the user has opened another conversation while the device was
    // being located.
    if (chat.getState().visitCount !== visitCount) return
    if (!location) throw new Error('Device location unavailable')
    await sendRouteQuestion({ text: question, location })
  }
  return (
    <StartingPointChooser
      request={request}
      onUseLocation={sendQuestionWithDeviceLocation}
      onTypeOrigin={() => chat.prefill(`Starting from [enter address]: ${question}`)}
      onUseApproximate={() =>
        void sendRouteQuestion({
          text: `Use ${place} as my approximate starting point for: ${question}`,
        })
      }
    />
  )
}

const IS_SENDING = 'Another message is being sent. Try again in a moment.'

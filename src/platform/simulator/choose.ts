import { createApp, h } from 'vue'
import Chooser from './Chooser.vue'

/**
 * Opens a dialog in place of a service of the phone, like a payment. The user chooses how the service ends, and the
 * promise gives the chosen option.
 */
export function choose<Option extends string>(
  title: string,
  options: Option[],
  text?: string,
): Promise<Option> {
  return new Promise(resolve => {
    const place = document.createElement('div')
    const sheet = createApp({
      render: () =>
        h(Chooser, {
          title,
          text,
          options,
          onChosen: (n: number) => {
            sheet.unmount()
            place.remove()
            resolve(options[n]!)
          },
        }),
    })
    ;(document.getElementById('app') ?? document.body).append(place)
    sheet.mount(place)
  })
}

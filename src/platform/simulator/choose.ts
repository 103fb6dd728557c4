import { createApp, h } from 'vue'
import Chooser from './Chooser.vue'

/** Shows what the phone would do now and lets the user choose how it ends; gives the chosen text. */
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

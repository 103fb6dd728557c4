import { onBeforeUnmount, onMounted, type Ref, ref } from 'vue'

/**
 * The height in px of a bar at the lower edge of the page, which depends on the text in the bar. `first` is used until
 * the bar has been measured.
 */
export function useHeight(bar: Readonly<Ref<HTMLElement | null>>, first: number) {
  const height = ref(first)
  const observer = new ResizeObserver(() => {
    height.value = bar.value?.offsetHeight || height.value
  })
  onMounted(() => observer.observe(bar.value!))
  onBeforeUnmount(() => observer.disconnect())
  return height
}

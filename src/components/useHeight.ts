import { onBeforeUnmount, onMounted, type Ref, ref } from 'vue'

/** How high a bar stands at the page's lower edge, in px: its text makes its height. `first` holds until it's known. */
export function useHeight(bar: Readonly<Ref<HTMLElement | null>>, first: number) {
  const height = ref(first)
  const observer = new ResizeObserver(() => {
    height.value = bar.value?.offsetHeight || height.value
  })
  onMounted(() => observer.observe(bar.value!))
  onBeforeUnmount(() => observer.disconnect())
  return height
}

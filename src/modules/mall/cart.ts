import { ref } from 'vue'

/** Rises when an order has taken lines out of the cart, or may have. */
export const cartOrders = ref(0)

/** Rises when something was put into the cart, or may have been. */
export const cartAdditions = ref(0)

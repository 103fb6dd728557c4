import type { Component } from 'vue'

/** All pages. Parts that belong to one lie beside it and begin with a capital letter. */
export const pageFiles = import.meta.glob<{ default: Component }>('./pages/**/[a-z]*.vue')

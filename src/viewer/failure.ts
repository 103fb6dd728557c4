/**
 * Removes the loading sign, if it is still there, and after a failure also appends a message with
 * a button that reloads the page.
 */
export function endLoading() {
  document.getElementById('loading')?.remove()
}

export function sayFailed(box: HTMLElement) {
  endLoading()
  const button = document.createElement('button')
  button.textContent = '重新加载'
  button.onclick = () => location.reload()
  const failure = document.createElement('div')
  failure.className = 'failed'
  failure.append('文档加载失败', button)
  box.append(failure)
}

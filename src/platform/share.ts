import { copyText } from './clipboard'
import { phoneHost, type SharedContent, type ShareTarget } from './host'

/** Whether the content was shared; nothing when the phone has no way to the target. */
export async function shareTo(target: ShareTarget, content: SharedContent): Promise<boolean | undefined> {
  if (target === 'copy') return copyText(content.href)
  try {
    return await phoneHost().share?.(target, content)
  } catch {
    return false
  }
}

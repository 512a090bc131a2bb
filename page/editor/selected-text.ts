/** Whether the click being handled ended a selection of text, which the user may want to copy. */
export function hasSelectedText(): boolean {
  // A press outside an earlier selection has cleared that.
  return getSelection()?.isCollapsed === false;
}

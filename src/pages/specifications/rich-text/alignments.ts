/**
 * The editor aligns by styles, and the sanitiser takes every style out. As classes the alignments pass it:
 * `.align-center` and the like.
 */
export const alignedByClass = (html: string): string =>
  changed(html, '[style*="text-align"]', (element) => {
    element.classList.add(`align-${element.style.textAlign}`);
    element.style.removeProperty('text-align');
    if (!element.style.length) element.removeAttribute('style');
  });

/** As the editor and the back end know them. */
export const alignedByStyle = (html: string): string =>
  changed(html, '[class*="align-"]', (element) => {
    const name = [...element.classList].find((each) => each.startsWith('align-'))!;
    element.classList.remove(name);
    if (!element.classList.length) element.removeAttribute('class');
    element.style.textAlign = name.slice('align-'.length);
  });

/** Nothing in such a document runs or is loaded. */
function changed(html: string, selector: string, change: (element: HTMLElement) => void): string {
  if (!html.includes('align-') && !html.includes('text-align')) return html;
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  for (const element of body.querySelectorAll<HTMLElement>(selector)) change(element);
  return body.innerHTML;
}

import { Directive, input } from '@angular/core';

/**
 * Hides a part of a page for a while, which rests meanwhile as if its page had gone out of view. It keeps its rows and
 * its room, and so the place to which the user has scrolled.
 */
@Directive({
  selector: '[appSetAside]',
  host: {
    '[style.visibility]': 'appSetAside() ? "hidden" : null',
    // Hidden a little later, so that a very short time aside does not make the page flicker.
    '[style.transition]': 'appSetAside() ? "visibility 0s 0.3s" : null',
  },
})
export class SetAsideDirective {
  readonly appSetAside = input.required<boolean>();
}

import type { MenuController } from '@ionic/angular/menu-controller';

/**
 * Closes the side menu and tells whether it was open. Whoever knows his way taps while it still opens, and the kit
 * would refuse to close it then.
 */
export async function closeMenu(menu: MenuController): Promise<boolean> {
  while (await menu.isAnimating()) await new Promise(requestAnimationFrame);
  if (!(await menu.isOpen())) return false;
  await menu.close();
  return true;
}

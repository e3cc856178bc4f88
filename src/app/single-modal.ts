import type { ModalController } from '@ionic/angular';

type ModalOptions = Parameters<ModalController['create']>[0];
type Modal = Awaited<ReturnType<ModalController['create']>>;

/** A window that stands open once at most, and that closes no other. */
export class SingleModal {
  private current?: Promise<Modal>;

  constructor(private readonly modals: ModalController) {}

  /** Does nothing while the window is open or opening. */
  open(options: () => Promise<ModalOptions>): void {
    if (this.current) return;
    const opening = (this.current = this.present(options));
    const forget = () => {
      if (this.current === opening) this.current = undefined;
    };
    // A failure to load the window reaches the error handler; the next tap tries again.
    void opening.then((modal) => modal.onDidDismiss()).finally(forget);
  }

  close(): void {
    // A window that is still opening can only be closed once it is open.
    this.current?.then((modal) => modal.dismiss()).catch(() => undefined);
  }

  private async present(options: () => Promise<ModalOptions>): Promise<Modal> {
    const modal = await this.modals.create(await options());
    await modal.present();
    return modal;
  }
}

import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  EventEmitter,
  inject,
  input,
  Output,
  signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';
import { imageOutline } from 'ionicons/icons';
import { LoggerService } from '../../core/logger.service';
import { Files } from '../../platform/files';
import { NetworkState } from '../../platform/network-state';
import { PhotosService, type ShownPhoto } from './photos.service';

/** In milliseconds, generous for a busy device. */
const LOADING_TIME = 10_000;

type View = { state: 'none' | 'loading' | 'failed' } | { state: 'ready'; url: string };

/**
 * One photo. Its file is fetched when it is not on the device, and a failure is said in its place. What stands in the
 * element comes below: a caption, buttons. The picture taps when somebody listens to `tapped`.
 */
@Component({
  selector: 'app-photo',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [IonButton, IonIcon, TranslatePipe],
  template: `<div class="frame">
      @let view = this.view();
      @switch (view.state) {
        @case ('ready') {
          @if (tapped.observed) {
            <button type="button" (click)="tapped.emit()">
              <img [src]="view.url" [alt]="alt() | translate" (error)="fail()" />
            </button>
          } @else {
            <img [src]="view.url" [alt]="alt() | translate" (error)="fail()" />
          }
        }
        @case ('failed') {
          <p role="status">{{ 'pictures.message.notLoaded' | translate }}</p>
          <ion-button fill="outline" size="small" (click)="retry()">{{ 'buttons.retry' | translate }}</ion-button>
        }
        @case ('loading') {
          <span class="loading" role="status">{{ 'pictures.message.loading' | translate }}</span>
        }
        @default {
          <ion-icon [icon]="icon()" aria-hidden="true" />
        }
      }
    </div>
    <ng-content />`,
  styles: `
    :host {
      display: block;
      min-width: 0;
    }
    .frame {
      display: grid;
      place-content: center;
      justify-items: center;
      gap: 12px;
      height: var(--photo-height, 240px);
      margin-bottom: 8px;
      overflow: hidden;
      border-radius: 10px;
      background: var(--open-soft);
      color: var(--minor);
      text-align: center;
    }
    .frame:has(img) {
      place-content: stretch;
      justify-items: stretch;
    }
    button {
      min-height: 0;
      padding: 0;
      border: 0;
      background: none;
    }
    img {
      display: block;
      width: 100%;
      height: var(--photo-height, 240px);
      object-fit: contain;
    }
    p {
      margin: 0;
      padding: 0 12px;
      font-size: 0.9375rem;
    }
    .loading {
      font-size: 0.9375rem;
      animation: appear 0.2s 0.2s both;
    }
    @keyframes appear {
      from {
        opacity: 0;
      }
    }
    ion-icon {
      color: #8795a1;
      font-size: 2.25rem;
    }
  `,
  host: { '[attr.alt]': 'null' },
})
export class PhotoComponent {
  private readonly files = inject(Files);
  private readonly logger = inject(LoggerService);
  private readonly photos = inject(PhotosService);

  /** A stored photo, or the address of one that was just taken. */
  readonly photo = input.required<ShownPhoto | string | null | undefined>();
  /** What it shows, by translation key or as a text. */
  readonly alt = input.required<string>();
  /** Stands there while there is no photo. */
  readonly icon = input(imageOutline);
  /** No `output()`, which cannot tell whether anybody listens: only then the picture is a button. */
  @Output() readonly tapped = new EventEmitter<void>();

  protected readonly view = signal<View>({ state: 'none' });
  private readonly attempts = signal(0);
  /** Lists give new records at each refresh: the same picture is not read again. */
  private readonly wanted = computed(
    () => {
      const photo = this.photo();
      return typeof photo === 'string' ? photo : photo?.uuid ? { uuid: photo.uuid, file_path: photo.file_path } : null;
    },
    { equal: (a, b) => JSON.stringify(a) === JSON.stringify(b) },
  );

  constructor() {
    let last: string | undefined;
    effect((onCleanup) => {
      const photo = this.wanted();
      this.attempts();
      if (!photo) return this.view.set({ state: 'none' });
      if (typeof photo === 'string') return this.view.set({ state: 'ready', url: this.files.sourceUrl(photo) });
      // A picture stays while the file that was fetched for it is noted on its row.
      if (untracked(this.view).state !== 'ready' || photo.uuid !== last) this.view.set({ state: 'loading' });
      last = photo.uuid;
      onCleanup(this.show(photo));
    });
    inject(NetworkState)
      .changes$.pipe(takeUntilDestroyed())
      .subscribe((online) => {
        if (online && this.view().state === 'failed') this.retry();
      });
  }

  protected retry(): void {
    this.attempts.update((attempts) => attempts + 1);
  }

  protected fail(): void {
    this.view.set({ state: 'failed' });
  }

  /** Gives the function that ends the showing and frees the picture. */
  private show(photo: ShownPhoto): () => void {
    let isWanted = true;
    let shown: string | null = null;
    const release = () => {
      const url = shown;
      // Later, since an element that is still loading the picture would fail.
      if (url?.startsWith('blob:')) setTimeout(() => URL.revokeObjectURL(url), LOADING_TIME);
    };
    const read = async () => {
      shown = await this.photos.url(photo, () => isWanted);
      if (!isWanted) release();
      else if (shown) this.view.set({ state: 'ready', url: shown });
      else this.fail();
    };
    read().catch((error: unknown) => {
      void this.logger.error('A photo could not be shown.', { section: 'photos', error: String(error) });
      if (isWanted) this.fail();
    });
    return () => {
      isWanted = false;
      release();
    };
  }
}

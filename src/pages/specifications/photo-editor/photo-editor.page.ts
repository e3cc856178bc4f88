/*
 * Loads one stored photo and its caption, lets the user draw over the photo and edit the caption,
 * and saves both together. A change of the photo's uuid starts load, which fills the caption,
 * creates the drawing on the canvas and then sets the state to ready. From the drawing and the two
 * captions follows whether there is unsaved input, which the guard for leaving, the keeping of
 * input and the lock all go by. Saving first asks the open specification whether its content may
 * be changed, then stores the photo and goes back.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { TranslatePipe } from '@ngx-translate/core';
import { checkmarkOutline } from 'ionicons/icons';
import { LoggerService } from '../../../core/logger.service';
import { UtilityService } from '../../../core/utility.service';
import {
  captionOf,
  SpecificationSurfacePhotoService,
} from '../../../services/specifications/specification-surface-photo.service';
import { keepInput } from '../../../shared/pages/kept-input';
import { UnsavedInputService, type OpenForm } from '../../../shared/pages/unsaved-input.service';
import { wayBack } from '../../../shared/pages/way-back';
import { PhotosService } from '../../../shared/pictures/photos.service';
import { ListStateComponent, type ListState } from '../../../shared/ui/list-state.component';
import { OpenSpecification } from '../open-specification';
import { SurfacePhotoChanges } from '../surface-photos/surface-photo-changes.service';
import { DrawingToolsComponent } from './drawing-tools.component';
import type { PhotoDrawing } from './photo-drawing';

const SECTION = 'specification-surface-photo-editor';

/** One photo of a surface, to draw on and to give a caption. Once the office has the specification, only to look at. */
@Component({
  selector: 'app-photo-editor',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    DrawingToolsComponent,
    IonButton,
    IonContent,
    IonFooter,
    IonIcon,
    IonInput,
    ListStateComponent,
    TranslatePipe,
  ],
  templateUrl: './photo-editor.page.html',
  styleUrl: './photo-editor.page.scss',
})
export class PhotoEditorPage implements OpenForm {
  private readonly changes = inject(SurfacePhotoChanges);
  private readonly goBack = wayBack();
  private readonly logger = inject(LoggerService);
  private readonly open = inject(OpenSpecification);
  private readonly photos = inject(PhotosService);
  private readonly service = inject(SpecificationSurfacePhotoService);
  private readonly utility = inject(UtilityService);
  private readonly canvas = viewChild.required<ElementRef<HTMLCanvasElement>>('canvas');
  private readonly room = viewChild.required<ElementRef<HTMLElement>>('room');

  readonly photoUuid = input.required<string>();

  protected readonly icon = checkmarkOutline;
  protected readonly state = signal<ListState>('loading');
  protected readonly drawing = signal<PhotoDrawing | undefined>(undefined);
  protected readonly caption = signal('');
  /**
   * What the caption is compared with and what cancel returns to. Set by load alone.
   */
  private readonly storedCaption = signal('');
  private readonly isSaved = signal(false);
  private readonly saving = signal(false);

  readonly isSaving = this.saving.asReadonly();
  /**
   * A caption typed back to its stored text counts as unchanged, and so does a drawing whose
   * shapes were all removed. The saved flag comes first because the shapes are still on the canvas
   * after saving.
   */
  readonly isChanged = computed(
    () => !this.isSaved() && (!!this.drawing()?.isDrawn() || this.caption() !== this.storedCaption()),
  );
  /** Stays true for who has drawn already when the office locks the specification: he is told when he saves. */
  protected readonly isEditable = computed(() => !this.open.isContentLocked() || this.isChanged());

  constructor() {
    const destroyed = inject(DestroyRef);
    inject(UnsavedInputService).watch(this, destroyed);
    keepInput({
      // No name before the state is ready: until then there is no drawing, and restore would lose
      // the shapes without an error.
      name: () => (this.state() === 'ready' ? this.photoUuid() : undefined),
      isChanged: this.isChanged,
      typed: () => ({ caption: this.caption(), shapes: this.drawing()?.shapes() ?? [] }),
      isReady: this.isEditable,
      restore: async ({ caption, shapes }) => {
        this.caption.set(caption);
        await this.drawing()?.restore(shapes);
      },
    });
    destroyed.onDestroy(() => this.drawing()?.end());
    effect(() => {
      this.photoUuid();
      // load runs up to its first await inside the effect. Untracked, no signal read there can
      // start it again; only the uuid does.
      untracked(() => void this.load());
    });
    // The device is turned, or its keyboard comes and goes.
    effect((onCleanup) => {
      const [drawing, room] = [this.drawing(), this.room().nativeElement];
      if (!drawing) return;
      // An observer also reports when it starts on a room that has a size, which gives the first
      // fit. A photo of 4000 by 2000 in a room of 400 by 300 gets the smaller zoom of 0.1 and is
      // shown as 400 by 200.
      const observer = new ResizeObserver(() => drawing.fit({ width: room.clientWidth, height: room.clientHeight }));
      observer.observe(room);
      onCleanup(() => observer.disconnect());
    });
  }

  /**
   * Both halves of isChanged have to be undone, or the page would still count as changed.
   */
  cancel(): void {
    this.drawing()?.clear();
    this.caption.set(this.storedCaption());
  }

  protected async load(): Promise<void> {
    this.state.set('loading');
    try {
      const photo = await this.service.findOneLocalP({ uuid: this.photoUuid(), deleted_at: null });
      const url = photo && (await this.photos.url(photo));
      // A photo that is deleted or has no address ends here as failed, without a log entry; what
      // throws is logged below.
      if (!url) return this.state.set('failed');
      this.storedCaption.set(captionOf(photo));
      this.caption.set(captionOf(photo));
      // Loaded on demand, as it brings the drawing library along. The import at the top is for the
      // type alone and vanishes when compiled.
      const { PhotoDrawing } = await import('./photo-drawing');
      try {
        this.drawing.set(await PhotoDrawing.open(this.canvas().nativeElement, url));
      } finally {
        // A blob address keeps its data in memory until it is revoked. By now the picture is
        // loaded or has failed, so the address is no longer needed in either case.
        if (url.startsWith('blob:')) URL.revokeObjectURL(url);
      }
      this.state.set('ready');
    } catch (error) {
      const details = { section: SECTION, error: String(error) };
      void this.logger.error('Error trying to load specification surface photo editor.', details);
      this.state.set('failed');
    }
  }

  /** What could not be saved stays on the screen. */
  protected async save(): Promise<void> {
    // Checked and set before the first await, so a second tap cannot start another save.
    if (this.saving()) return;
    this.saving.set(true);
    const drawing = this.drawing()!;
    try {
      // This reads the specification again, tells the user about a lock and takes back a request
      // for approval, so nothing needs to be shown here.
      if (!(await this.open.mayChangeContent())) return;
      // Without shapes no picture is made, and a mere change of caption does not compress the
      // photo again.
      const drawn = drawing.isDrawn() ? drawing.toDataUrl() : undefined;
      if (!(await this.changes.edit(this.photoUuid(), this.caption(), drawn))) {
        return this.utility.presentI18nToast({ key: 'records.removed', color: 'danger' });
      }
      // Has to come before going back: with shapes on the canvas the page would otherwise still
      // have unsaved input.
      this.isSaved.set(true);
      this.utility.presentI18nToast({ key: 'pictures.message.saveSuccess', color: 'success', ends: [this] });
      this.goBack();
    } catch (error) {
      const key = drawing.isDrawn() ? 'pictures.message.copyError' : undefined;
      void this.utility.handleError(error, SECTION, key, this);
    } finally {
      this.saving.set(false);
    }
  }
}

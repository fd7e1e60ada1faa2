/*
 * Collects one new slide from an uploaded file, a gallery picture or a video link. All three ways
 * end in add(), which hands the slide to SlideEditor and then asks the parent to close the window.
 * ImageUpload is provided by the component itself, so each window has its own upload state.
 */
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  computed,
  inject,
  output,
  signal,
} from '@angular/core';
import { TranslatePipe } from '../../../core/languages/translations';
import { LineIconComponent } from '../../../shell/drawings/line-icon.component';
import { CloseButtonComponent } from '../../../shell/widgets/close-button.component';
import { WindowHeaderComponent } from '../../../shell/widgets/window-header.component';
import { WindowComponent } from '../../../shell/window/window.component';
import { Gallery, SamplePicture } from './gallery';
import { GalleryComponent } from './gallery.component';
import { ImageUpload } from './image-upload';
import { SlideEditor } from './slide-editor';
import { checkVideo } from './slide-facts';

type Source = 'image' | 'sample' | 'video';

/** Adds one slide: a picture of this device or of the gallery, or a video by its link. */
@Component({
  selector: 'app-add-slide-window',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CloseButtonComponent,
    GalleryComponent,
    LineIconComponent,
    TranslatePipe,
    WindowComponent,
    WindowHeaderComponent,
  ],
  providers: [ImageUpload],
  templateUrl: './add-slide-window.component.html',
})
export class AddSlideWindowComponent {
  protected readonly upload = inject(ImageUpload);
  private readonly editor = inject(SlideEditor);
  private readonly gallery = inject(Gallery);
  private readonly life = inject(DestroyRef);

  readonly closed = output<void>();

  protected readonly source = signal<Source>('image');
  protected readonly sources: readonly { value: Source; text: string }[] = [
    { value: 'image', text: 'SETTINGS.CUSTOMER_DISPLAY.ADD_IMAGE_TAB' },
    { value: 'sample', text: 'SETTINGS.CUSTOMER_DISPLAY.ADD_SAMPLE_TAB' },
    { value: 'video', text: 'SETTINGS.CUSTOMER_DISPLAY.ADD_VIDEO_TAB' },
  ];
  protected readonly link = signal('');
  protected readonly check = computed(() => checkVideo(this.link()));

  protected async addImage(chooser: HTMLInputElement): Promise<void> {
    // Taken before the chooser is cleared, because clearing it empties its file list.
    const file = chooser.files?.[0];
    // The same file can be chosen again.
    chooser.value = '';
    // A file chosen while another is still being sent is ignored.
    if (!file || this.upload.isRunning()) return;
    const url = await this.upload.send(file);
    // Without an address nothing is added and the window stays open for another try.
    if (url) this.add('image', url);
  }

  protected addSample(picture: SamplePicture): void {
    this.add('image', picture.url, this.gallery.textsOf(picture));
  }

  protected addVideo(submit: Event): void {
    // Keeps the browser from submitting the form and loading the page anew.
    submit.preventDefault();
    // The link is checked again here, as a form can also be submitted with Enter. It is stored
    // without surrounding spaces.
    if (this.check()?.isOk) this.add('video', this.link().trim());
  }

  /**
   * The slide is added even if the window is already gone. The event is skipped then, because
   * emitting from a destroyed component throws.
   */
  private add(...slide: Parameters<SlideEditor['add']>): void {
    this.editor.add(...slide);
    // The till may have been locked during an upload.
    if (!this.life.destroyed) this.closed.emit();
  }
}

/*
 * Puts the floor editor together: it loads the plan of the saloon it is given, and passes changes
 * of room size and preview on to the services behind it. Those are provided here, so each editor
 * has a drawing, a history and a selection of its own, shared with the components inside it. A
 * change of the saloon's id starts another load. Whether the screen may be left is decided by
 * `PlanSaving`.
 */
import {
  ChangeDetectionStrategy,
  Component,
  computed,
  effect,
  inject,
  input,
  untracked,
} from '@angular/core';
import { RouterLink } from '@angular/router';
import { TranslatePipe } from '../../core/languages/translations';
import { LeavableScreen } from '../../core/session/guards';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { BusyButtonComponent } from '../../shell/widgets/busy-button.component';
import { EmptyStateComponent } from '../../shell/widgets/empty-state.component';
import { clampBoxToScene } from '../floor/boxes';
import { BulkAddComponent } from './bulk-add.component';
import { BulkForm } from './bulk-form';
import { CanvasPresses } from './canvas-presses';
import { DeleteElementsComponent } from './delete-elements.component';
import { EditorCanvasComponent } from './editor-canvas.component';
import { EditorKeys } from './editor-keys';
import { EditorWindows } from './editor-windows';
import { ElementFields } from './element-fields';
import { ElementInspectorComponent } from './element-inspector.component';
import { ElementPaletteComponent } from './element-palette.component';
import { FloorAdding } from './floor-adding';
import { FloorDrawing } from './floor-drawing';
import { PaletteDrag } from './palette-drag';
import { PlanChecks } from './plan-checks';
import { PlanChecksComponent } from './plan-checks.component';
import { PlanConflictComponent } from './plan-conflict.component';
import { PlanPreviewComponent } from './plan-preview.component';
import { PlanSaving } from './plan-saving';
import { PREVIEW_DEVICE_FRAMES, PreviewDevice, SCENE_PRESETS } from './preview-devices';
import { ShortcutHelpComponent } from './shortcut-help.component';

/** Where a manager draws the room of a saloon. */
@Component({
  selector: 'app-floor-plan-editor',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    BulkAddComponent,
    BusyButtonComponent,
    DeleteElementsComponent,
    EditorCanvasComponent,
    ElementInspectorComponent,
    ElementPaletteComponent,
    EmptyStateComponent,
    LineIconComponent,
    PlanChecksComponent,
    PlanConflictComponent,
    PlanPreviewComponent,
    RouterLink,
    ShortcutHelpComponent,
    TranslatePipe,
  ],
  providers: [
    BulkForm,
    CanvasPresses,
    EditorKeys,
    EditorWindows,
    ElementFields,
    FloorAdding,
    FloorDrawing,
    PaletteDrag,
    PlanChecks,
    PlanSaving,
  ],
  templateUrl: './floor-plan-editor.component.html',
  styleUrl: './floor-plan-editor.component.css',
})
export class FloorPlanEditorComponent implements LeavableScreen {
  protected readonly drawing = inject(FloorDrawing);
  protected readonly saving = inject(PlanSaving);
  protected readonly windows = inject(EditorWindows);
  protected readonly checks = inject(PlanChecks);

  readonly saloonId = input.required<string>();

  /**
   * Changes count only while a plan is open; before that the drawing holds just the empty room it
   * was made with.
   */
  protected readonly isDirty = computed(() => this.saving.isOpen() && this.drawing.isDirty());
  protected readonly scenes = SCENE_PRESETS;
  /**
   * It is -1 for a room whose width and height together match no preset.
   */
  protected readonly scenePresetIndex = computed(() => {
    const { width, height } = this.drawing.draft();
    return SCENE_PRESETS.findIndex((preset) => preset.width === width && preset.height === height);
  });
  protected readonly devices = Object.keys(PREVIEW_DEVICE_FRAMES) as PreviewDevice[];

  constructor() {
    // Not kept in a field: asking for it is enough to have it made along with the editor.
    inject(EditorKeys);
    // The required input has no value yet in the constructor; the effect first runs once it is
    // set.
    effect(() => {
      const saloonId = this.saloonId();
      // Without `untracked`, signals that `load` reads on the way would become triggers too, and
      // their changes would load the plan again.
      void untracked(() => this.saving.load(saloonId));
    });
  }

  canDeactivate(): Promise<boolean> {
    return this.saving.canLeave();
  }

  /** What would stand outside then moves in. */
  protected onScenePreset(index: string): void {
    // An index that is no number, or outside the list, finds no preset and changes nothing.
    const room = SCENE_PRESETS[Number(index)];
    if (!room) return;
    const { width, height } = room;
    // Size and places change in one step, so a single undo brings back both. While the plan is
    // held or something is dragged, `mutate` ignores the call.
    this.drawing.mutate((draft) => ({
      ...draft,
      width,
      height,
      tables: draft.tables.map((table) => clampBoxToScene(table, room)),
      objects: draft.objects.map((object) => clampBoxToScene(object, room)),
    }));
  }

  /**
   * Also empties the selection, after which nudges and `updateSelection` have nothing to act on.
   */
  protected setPreview(device: string): void {
    this.checks.previewDevice.set(device as PreviewDevice);
    this.drawing.select([]);
  }
}

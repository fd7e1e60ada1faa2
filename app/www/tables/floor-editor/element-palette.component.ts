import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  inject,
} from '@angular/core';
import { Desk } from '../../checks/desk';
import { TranslatePipe, Translations } from '../../core/languages/translations';
import { LineIconComponent } from '../../shell/drawings/line-icon.component';
import { FLOOR_OBJECTS, FloorObjectType, TABLE_SHAPES, TableShape } from '../floor/floor-catalogue';
import { isOval } from '../floor/table-outline';
import { EditorWindows } from './editor-windows';
import { ElementSketchComponent } from './element-sketch.component';
import { FloorAdding } from './floor-adding';
import { FloorDrawing } from './floor-drawing';
import { PaletteDrag, PaletteItem } from './palette-drag';

/**
 * Everything that can be put on the plan: a click adds it where there is room, and it can be pulled to its place. Its
 * content, which is about what is selected, comes after the desks that are still missing.
 */
@Component({
  selector: 'app-element-palette',
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [ElementSketchComponent, LineIconComponent, TranslatePipe],
  templateUrl: './element-palette.component.html',
  styleUrl: './element-palette.component.css',
})
export class ElementPaletteComponent {
  private readonly translations = inject(Translations);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  protected readonly drawing = inject(FloorDrawing);
  protected readonly adding = inject(FloorAdding);
  protected readonly windows = inject(EditorWindows);
  protected readonly drag = inject(PaletteDrag);

  protected readonly tables = Object.entries(TABLE_SHAPES).map(([shape, { label, shortcut }]) => ({
    shape: shape as TableShape,
    label,
    key: shortcut.toLocaleUpperCase('tr'),
  }));
  protected readonly objects = Object.entries(FLOOR_OBJECTS).map(([type, { label }]) => ({
    type: type as FloorObjectType,
    label,
  }));

  protected tableItem(shape: TableShape): PaletteItem {
    return {
      size: TABLE_SHAPES[shape],
      isRound: isOval(shape),
      label: this.adding.freshName(shape),
      add: (at) => this.adding.addTable(shape, at),
    };
  }

  protected objectItem(type: FloorObjectType): PaletteItem {
    return {
      size: FLOOR_OBJECTS[type],
      isRound: type === 'plant',
      label: this.translations.text(FLOOR_OBJECTS[type].label),
      add: (at) => this.adding.addObject(type, at),
    };
  }

  protected deskItem({ _id, name }: Desk): PaletteItem {
    const add: PaletteItem['add'] = (at) => this.adding.placeDesk(_id, at);
    return { size: TABLE_SHAPES.square, isRound: false, label: name, add };
  }

  /** What is added is selected, and its fields come up above: the button stays under the hand, for the next one. */
  protected click(event: MouseEvent, item: PaletteItem): void {
    const button = event.currentTarget as HTMLElement;
    const { top } = button.getBoundingClientRect();
    this.drag.onPaletteClick(event, item);
    const stay = () => {
      if (!button.isConnected) return;
      // On small screens the page scrolls, and not the panel.
      for (let area = this.element.parentElement; area; area = area.parentElement)
        area.scrollTop += button.getBoundingClientRect().top - top;
      // On phones that is too far from the plan to see what has come.
      this.drawing.canvas()?.comeIntoSight();
    };
    afterNextRender(stay, { injector: this.injector });
  }
}

/*
 * Builds the toolbar's data: rows of groups of tools, whose functions act on the canvas and the
 * clipboard and read their state at the moment they are called. ngOnInit has to make the
 * ToolbarHandler first, because both rows take it from the component while they are built. Most
 * tools call the history, the clipboard, the canvas or that handler, while the colour and border
 * tools only set a field of this component to open something. A shape tool acts in two ways: by
 * mouse it sets the draw mode, by key it draws at once and emits drawn.
 */
import { Component, EventEmitter, Input, type OnInit, Output } from '@angular/core';
import { translator } from '@common/localization/translator';
import { ButtonComponent } from '@kit/buttons/button.component';
import { ColorPaletteComponent } from '@kit/editors/color-palette.component';
import { IconComponent } from '@kit/icons/icon.component';
import { PopoverComponent } from '@kit/layers/popover.component';
import { TooltipDirective } from '@kit/layers/tooltip.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import type { BehaviourHandler, DrawMode } from './canvas/behaviour-handler';
import type { ClipboardHandler } from './canvas/clipboard-handler';
import { drawStart } from './canvas/gestures';
import { type ColorKind, ToolbarHandler } from './canvas/toolbar-handler';
import { BorderPopupComponent } from './popups/border-popup.component';
import * as drawings from './toolbar-drawings';

interface Tool {
  /**
   * Has to be a name that toolbar-drawings exports, so a tool without a drawing doesn't compile.
   */
  icon: keyof typeof drawings;
  hint: Message;
  /**
   * The button is what the colour palette hangs on; byKey tells a key press from a click, which
   * matters to the shape tools.
   */
  run(button: HTMLElement, byKey: boolean): void;
  /**
   * A function and not a value: the rows are built once, so a stored boolean would stay as it was
   * at the start.
   */
  pressed?(): boolean;
  enabled?(): boolean;
  /** The colour that the tool shows below its icon. */
  color?: ColorKind;
}

/** The commands for shapes, in two rows; left to right in both languages. */
@Component({
  selector: 'app-designer-toolbar',
  imports: [
    BorderPopupComponent,
    ButtonComponent,
    ColorPaletteComponent,
    IconComponent,
    PopoverComponent,
    SelectBoxComponent,
    TooltipDirective,
  ],
  templateUrl: './designer-toolbar.component.html',
  styleUrl: './designer-toolbar.component.scss',
})
export class DesignerToolbarComponent implements OnInit {
  /**
   * The handler and the first row keep the canvas that is bound when ngOnInit runs. Another one
   * bound later would not reach them.
   */
  @Input({ required: true }) canvas!: BehaviourHandler;
  @Input({ required: true }) clipboard!: ClipboardHandler;
  /** Tells that a key has drawn a shape. */
  @Output() readonly drawn = new EventEmitter<void>();

  /**
   * A template sees only members of its class, so the imported drawings are held here, open to any
   * string as key.
   */
  protected readonly drawings: Record<string, string> = drawings;
  protected handler!: ToolbarHandler;
  /** The tools as rows of groups; the group without tools is that of the font's lists. */
  protected rows: Tool[][][] = [];
  protected readonly fontNames = [
    'Tahoma',
    'Arial',
    'Times New Roman',
    'MS Sans Serif',
    'IranSans-Web',
    'B Titr',
    'B Nazanin',
    'B Yekan',
  ];
  protected readonly fontSizes = [5, 6, 7, 8, 9, 10, 11, 12, 14, 16, 18, 20, 22, 24, 26, 28, 32, 36, 40, 48, 72];
  /**
   * Null while no palette is wanted. The colour in start is the one the shape had when the tool
   * was pressed.
   */
  protected palette: { kind: ColorKind; target: HTMLElement; start: string } | null = null;
  protected borderSettingVisible = false;
  protected borderSettingSame = false;

  ngOnInit(): void {
    this.handler = new ToolbarHandler(this.canvas);
    // Copies each tool with its hint in the current language. The copy keeps run, pressed and
    // enabled, as these are properties of the object itself. The hints are translated just once,
    // here.
    const translated = (tool: Tool) => ({ ...tool, hint: translator().translate(tool.hint) });
    this.rows = [this.firstRow(), this.secondRow()].map((row) => row.map((group) => group.map(translated)));
  }

  private firstRow(): Tool[][] {
    const { canvas, clipboard, handler } = this;
    // The closures below hold on to these objects and read their properties afresh at each call.
    // They show the present state as long as the canvas changes the objects in place.
    const { history, selected, toolbarShape: shape } = canvas;
    const some = () => selected.selection.length > 0;
    const mode = (icon: DrawMode, hint: Message): Tool => ({
      icon,
      hint,
      // A key can't drag out a shape, so it draws one directly: 'rectangle' by mouse sets
      // drawMode, by key it calls draw('rectangle'). Selecting draws nothing and thus sets the
      // mode either way; the check also narrows icon to what draw accepts.
      run: (_, byKey) => (byKey && icon !== 'selection' ? this.draw(icon) : (canvas.drawMode = icon)),
      pressed: () => canvas.drawMode === icon,
    });
    const color = (kind: ColorKind, hint: Message): Tool => ({
      icon: kind,
      hint,
      color: kind,
      // Changes no colour yet: it notes which one is meant, the button and the colour to start
      // from.
      run: (target) => (this.palette = { kind, target, start: shape[kind] }),
    });
    // Bold, italic, underline and rotate hand over the handler's own functions, which therefore
    // run without the handler as the caller's object and must know it themselves. The other tools
    // wrap their calls.
    return [
      [
        { icon: 'undo', hint: 'Undo', run: () => history.undo(), enabled: () => history.canUndo },
        { icon: 'redo', hint: 'Redo', run: () => history.redo(), enabled: () => history.canRedo },
      ],
      [
        { icon: 'cut', hint: 'Cut', run: () => clipboard.cut(), enabled: some },
        { icon: 'copy', hint: 'Copy', run: () => clipboard.copy(), enabled: some },
        { icon: 'paste', hint: 'Paste', run: () => clipboard.paste(), enabled: () => clipboard.clipboard.length > 0 },
        { icon: 'delete', hint: 'Delete', run: () => canvas.delete(), enabled: some },
      ],
      [
        mode('selection', 'Select'),
        mode('rectangle', 'Rectangle'),
        mode('circle', 'Circle'),
        mode('text', 'Text'),
        mode('image', 'Image'),
        mode('barcode', 'Barcode'),
      ],
      [],
      [
        { icon: 'bold', hint: 'Bold', run: handler.setFontBold, pressed: () => shape.fontBold },
        { icon: 'italic', hint: 'Italic', run: handler.setFontItalic, pressed: () => shape.fontItalic },
        { icon: 'underline', hint: 'Underline', run: handler.setFontUnderline, pressed: () => shape.fontUnderline },
      ],
      [
        { icon: 'ltr', hint: 'Left-To-Right', run: () => handler.setDirection('ltr'), pressed: () => !shape.textRTL },
        { icon: 'rtl', hint: 'Right-To-Left', run: () => handler.setDirection('rtl'), pressed: () => shape.textRTL },
        { icon: 'rotate', hint: 'Rotate', run: handler.rotate },
      ],
      [
        color('foreColor', 'Text-Color'),
        color('backColor', 'Back-Color'),
        color('borderColor', 'Border-Color'),
        { icon: 'border', hint: 'Border', run: () => (this.borderSettingVisible = true) },
      ],
    ];
  }

  /** Draws a shape in its usual size for the keyboard, which then moves and sizes it. */
  private draw(mode: Exclude<DrawMode, 'selection'>): void {
    const { canvas } = this;
    const { section, left, top } = canvas.freePlace;
    // The free place counts its top from the section, but the gesture wants a point on the whole
    // paper: a section that begins at 200 with a top of 10 gives y = 210. Ending the gesture
    // without a move in between leaves the size to the gesture.
    drawStart(canvas, mode, section, { x: left, y: canvas.topOf(section) + top }).end();
    this.drawn.emit();
  }

  private secondRow(): Tool[][] {
    const { handler } = this;
    const { shape } = handler;
    const t = translator();
    // Makes one tool per entry, in the order of the keys. Each key serves twice, as the icon and
    // as the argument for the handler, so it has to be valid for both. Object.entries gives plain
    // strings, hence the casts.
    const tools = <Kind extends Tool['icon']>(hints: Record<Kind, MessageKey>, run: (kind: Kind) => void) =>
      Object.entries<MessageKey>(hints).map(([kind, hint]): Tool => ({
        icon: kind as Kind,
        hint,
        run: () => run(kind as Kind),
      }));
    const places = { top: 'Top', middle: 'Middle', bottom: 'Bottom', left: 'Left', center: 'Center', right: 'Right' };
    // Gives nine tools, row by row: top-left, top-center, top-right, then middle and bottom. The
    // hint is put together from the two translated words.
    const textAlignments = (['top', 'middle', 'bottom'] as const).flatMap((down) =>
      (['left', 'center', 'right'] as const).map((across): Tool => ({
        icon: `${down}-${across}`,
        hint: t.translate('Text-Place', t.translate(places[down]), t.translate(places[across])),
        run: () => handler.setTextAlign(`${down}-${across}`),
        // Both directions must match, so one of the nine is pressed at most.
        pressed: () => shape.textVAlign === down && shape.textHAlign === across,
      })),
    );
    const aligned = {
      left: 'Align-Left',
      center: 'Align-Center',
      right: 'Align-Right',
      top: 'Align-Top',
      middle: 'Align-Middle',
      bottom: 'Align-Bottom',
    } as const;
    // Not the across of the callback above, which is a parameter with values such as 'left'. These
    // keys and those of down go to the same setSpace, which learns the direction from the key
    // alone.
    const across = {
      hsequal: 'Gaps-Across-Equal',
      hsincrease: 'Gaps-Across-More',
      hsdecrease: 'Gaps-Across-Less',
      hsremove: 'Gaps-Across-None',
    } as const;
    const down = {
      vsequal: 'Gaps-Down-Equal',
      vsincrease: 'Gaps-Down-More',
      vsdecrease: 'Gaps-Down-Less',
      vsremove: 'Gaps-Down-None',
    } as const;
    const stacked = {
      front: 'Bring-To-Front',
      forward: 'Bring-Forward',
      back: 'Send-Backward',
      backward: 'Send-To-Back',
    } as const;
    return [
      textAlignments,
      tools(aligned, (kind) => handler.setAlign(kind)),
      tools({ width: 'Same-Width', height: 'Same-Height', size: 'Same-Size' }, (kind) => handler.setSize(kind)),
      tools(across, (kind) => handler.setSpace(kind)),
      tools(down, (kind) => handler.setSpace(kind)),
      tools(stacked, (kind) => handler.setArrange(kind)),
    ];
  }
}

/*
 * Joins the hand-drawn form to Angular: the template is empty, and a view fills the host element.
 * Pointer and keys are handled outside the zone, so a drag causes no change detection at each
 * move. When the input handler reports back, the zone is entered again, and the check that follows
 * compares what was drawn last with the canvas and redraws what differs.
 */
import {
  type AfterViewChecked,
  Component,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  type OnDestroy,
  type OnInit,
  Output,
  ViewEncapsulation,
} from '@angular/core';
import { translator } from '@common/localization/translator';
import type { FormSection, FormShape } from '@common/print/template';
import type { FieldTreeNode } from '@common/print/template-kinds';
import type { BehaviourHandler } from './behaviour-handler';
import type { ClipboardHandler } from './clipboard-handler';
import { PaperView } from './paper-view';
import { UserInputHandler } from './user-input-handler';

/** The sheet on which a form is designed. */
@Component({
  selector: 'app-designer-paper',
  template: '',
  styleUrl: './paper.component.scss',
  // The styles must reach elements that are made by hand, and the dragged field's, which stands in the body.
  encapsulation: ViewEncapsulation.None,
  host: {
    class: 'rg-paper',
    role: 'group',
    tabindex: '-1',
    '[attr.aria-label]': 'label',
    '[class.rg-drawing]': "canvas.drawMode !== 'selection'",
  },
})
export class PaperComponent implements OnInit, AfterViewChecked, OnDestroy {
  @Input({ required: true }) canvas!: BehaviourHandler;
  @Input({ required: true }) clipboard!: ClipboardHandler;
  @Output() readonly shapeSettings = new EventEmitter<FormShape>();
  @Output() readonly sectionSettings = new EventEmitter<FormSection>();

  protected readonly label = translator().translate('Form');
  private readonly paper = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly zone = inject(NgZone);
  private view!: PaperView;
  private input!: UserInputHandler;
  /**
   * What the last check drew. It starts empty, so the first check finds a difference.
   */
  private drawn: { revision?: number; selection?: unknown } = {};

  ngOnInit(): void {
    // The view and the input handler need the canvas, which Angular sets after the constructor and
    // before this hook.
    this.view = new PaperView(this.paper, this.canvas);
    const input = (this.input = new UserInputHandler(this.paper, this.view, this.canvas, this.clipboard));
    this.zone.runOutsideAngular(() => input.init());
    // The empty run is enough: Angular checks its views when the zone falls quiet, and that leads
    // to ngAfterViewChecked.
    input.onDone.subscribe(() => this.zone.run(() => {}));
    input.onShowSettingDialog.subscribe((shape) => this.zone.run(() => this.shapeSettings.emit(shape)));
    input.onShowSectionSettingDialog.subscribe((section) => this.zone.run(() => this.sectionSettings.emit(section)));
  }

  ngAfterViewChecked(): void {
    const [{ revision }, { selection }] = [this.canvas, this.canvas.selected];
    // A full draw follows the selection as well, so one branch suffices. The selection is compared
    // by identity, which works because SelectionHandler makes a new list at each change.
    if (revision !== this.drawn.revision) this.view.draw();
    else if (selection !== this.drawn.selection) this.view.follow();
    this.drawn = { revision, selection };
  }

  ngOnDestroy(): void {
    this.input.unbind();
  }

  startDrag(press: PointerEvent, node: FieldTreeNode): void {
    this.input.startDrag(press, node);
  }

  focus(): void {
    this.paper.focus({ preventScroll: true });
  }
}

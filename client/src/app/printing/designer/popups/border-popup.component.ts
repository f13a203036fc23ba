/*
 * Edits a copy of a border setting and emits it on OK, so closing the popup otherwise leaves the
 * given border as it was. With all sides alike the template binds only the top's width and style,
 * and makeSame has to bring the other sides into line. The choice of alike or not is emitted at
 * once, apart from the border.
 */
import { Component, EventEmitter, Input, type OnInit, Output } from '@angular/core';
import { type BorderSetting, greatestRadius } from '@common/print/template';
import { SwitchComponent } from '@kit/editors/switch.component';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { makeSame } from '../canvas/behaviour-handler';
import { BorderSettingComponent } from './border-setting.component';
import { DesignerPopupComponent } from './designer-popup.component';

@Component({
  selector: 'app-border-popup',
  imports: [BorderSettingComponent, DesignerPopupComponent, SelectBoxComponent, SwitchComponent],
  template: `
    <app-designer-popup title="Border" [width]="500" (ok)="apply()" (close)="close.emit()">
      <div class="pairs">
        <lg-switch label="All-Sides-Alike" [value]="same" (valueChange)="turn($event)" />
        <lg-select-box label="Corner-Radius" [items]="radii" [(value)]="edited.radius" />
        @if (same) {
          <app-rg-border-setting label="Border" [(width)]="edited.topWidth" [(lineStyle)]="edited.topStyle" />
        } @else {
          <app-rg-border-setting label="Top" [(width)]="edited.topWidth" [(lineStyle)]="edited.topStyle" />
          <app-rg-border-setting label="Bottom" [(width)]="edited.bottomWidth" [(lineStyle)]="edited.bottomStyle" />
          <app-rg-border-setting label="Left" [(width)]="edited.leftWidth" [(lineStyle)]="edited.leftStyle" />
          <app-rg-border-setting label="Right" [(width)]="edited.rightWidth" [(lineStyle)]="edited.rightStyle" />
        }
      </div>
    </app-designer-popup>
  `,
  styleUrl: './pairs.scss',
})
export class BorderPopupComponent implements OnInit {
  @Input({ required: true }) border!: BorderSetting;
  /** Whether one setting holds for all four sides. */
  @Input() same = false;
  @Output() readonly sameChange = new EventEmitter<boolean>();
  @Output() readonly ok = new EventEmitter<BorderSetting>();
  @Output() readonly close = new EventEmitter<void>();
  protected edited!: BorderSetting;
  /**
   * Runs from 0 up to and including the greatest radius, hence the + 1: a greatest of 3 would give
   * 0, 1, 2, 3.
   */
  protected readonly radii = Array.from({ length: greatestRadius + 1 }, (_, radius) => radius);

  ngOnInit(): void {
    // The inputs are not set before this point. A flat copy is enough, as the fields edited here
    // lie directly on the setting.
    this.edited = { ...this.border };
  }

  protected turn(same: boolean): void {
    // Needed in both directions: when the switch goes off, the four sides start out from the one
    // setting seen until then.
    makeSame(this.edited);
    this.sameChange.emit((this.same = same));
  }

  protected apply(): void {
    // While the sides are alike, edits since the last turn have reached only the top, so they are
    // spread once more.
    this.ok.emit(this.same ? makeSame(this.edited) : this.edited);
    this.close.emit();
  }
}

import { Component, inject } from '@angular/core';
import type { WidgetSettings } from '@common/dashboard';
import { TranslatePipe } from '@core/localization/pipes';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { IconComponent } from '@kit/icons/icon.component';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { Widget } from '../frame/widget';
import { WidgetFrameComponent } from '../frame/widget-frame.component';

interface Settings extends WidgetSettings {
  title: Message;
  text: string;
  backColor?: string;
  foreColor?: string;
  /** The size of the letters in points. */
  size?: number;
}

const [white, black] = ['#ffffff', '#000000'];
const palette = [
  ['#f94144', white],
  ['#f3722c', white],
  ['#f8961e', black],
  ['#f9844a', black],
  ['#f9c74f', black],
  ['#90be6d', black],
  ['#43aa8b', white],
  ['#4d908e', white],
  ['#577590', white],
  ['#277da1', white],
].map(([backColor, foreColor]) => ({ backColor, foreColor }));

/** A sticky note. Its text lives in the layout. */
@Component({
  selector: 'app-dash-note-widget',
  imports: [
    IconComponent,
    SelectBoxComponent,
    TextAreaComponent,
    TextBoxComponent,
    TranslatePipe,
    WidgetFrameComponent,
  ],
  template: `
    <app-widget-frame
      typed
      [widget]="this"
      [heading]="setting.title"
      [style.background-color]="setting.backColor"
      [style.color]="foreColor"
    >
      <ng-template #body>
        <lg-text-area
          class="dash-note-text"
          title="Note"
          live
          [readOnly]="!businessUser.allowChangeShared"
          [maxLength]="20000"
          [style.font-size.pt]="setting.size"
          [value]="setting.text"
          (valueChange)="write($event)"
          (compositionstart)="composes = true"
          (compositionend)="composes = false"
        />
      </ng-template>
      <ng-template #settings>
        <lg-text-box label="Title" [maxLength]="100" [(value)]="draft.title" />
        <lg-select-box label="Text-Size" [items]="sizes" [(value)]="draft.size" />
        <fieldset>
          <legend>{{ 'Back-Color' | translate }}</legend>
          @for (colors of palette; track $index) {
            @let selected = colors.backColor === draft.backColor;
            <button
              type="button"
              [attr.aria-label]="colors.backColor"
              [attr.aria-pressed]="selected"
              [style.background-color]="colors.backColor"
              [style.color]="colors.foreColor"
              (click)="paint(colors)"
            >
              @if (selected) {
                <lg-icon name="check" />
              }
            </button>
          }
        </fieldset>
      </ng-template>
    </app-widget-frame>
  `,
  styleUrl: './dash-note-widget.component.scss',
})
export class DashNoteWidgetComponent extends Widget<Settings> {
  protected readonly defaults: Settings = { title: '', text: '' };
  protected readonly palette = palette;
  private readonly messageBox = inject(MessageBoxService);
  protected readonly sizes = Array.from({ length: 12 }, (_, step) => 8 + step);

  /** The colour that goes with the background: two people may have chosen one each at the same time. */
  protected get foreColor(): string | undefined {
    const { backColor, foreColor } = this.setting;
    return palette.find((colors) => colors.backColor === backColor)?.foreColor ?? foreColor;
  }

  /** Whether a word is being composed, as on a phone's keyboard: another text in the box would end that. */
  protected composes = false;

  override get isEdited(): boolean {
    return this.composes || super.isEdited;
  }

  /** Tells the page of every key: it may be left while the cursor still stands in the note. */
  protected write(text: string): void {
    this.setting = { ...this.setting, text };
    this.settingChanged.emit(this.setting);
  }

  /** Nobody gets back what stands in a note, and all members share it. */
  override askRemove(): void {
    const onYes = () => super.askRemove();
    if (!this.setting.text.trim()) return onYes();
    this.messageBox.show({ title: 'Delete', text: 'Delete-Note-For-All', type: 2, onYes });
  }

  protected paint(colors: (typeof palette)[number]): void {
    Object.assign(this.draft, colors);
  }
}

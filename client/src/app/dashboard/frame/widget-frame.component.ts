import { NgTemplateOutlet } from '@angular/common';
import { booleanAttribute, Component, ContentChild, Input, type TemplateRef } from '@angular/core';
import { ProjectSelectComponent } from '@app/masterdata/project/project-select.component';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { ButtonComponent } from '@kit/buttons/button.component';
import { IconComponent } from '@kit/icons/icon.component';
import { StateComponent } from '@kit/layers/state.component';
import { TooltipDirective } from '@kit/layers/tooltip.directive';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { TextualDateRangeSelectorComponent } from './textual-date-range-selector.component';
import { ReadingWidget, type Widget } from './widget';

/**
 * The frame of all widgets: the heading, the states of a read, and the popup of the settings. The widget gives `#body`
 * and `#settings`; what else stands inside joins the heading.
 */
@Component({
  selector: 'app-widget-frame',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    ButtonComponent,
    IconComponent,
    LocalDigitsPipe,
    NgTemplateOutlet,
    ProjectSelectComponent,
    StateComponent,
    TextualDateRangeSelectorComponent,
    TooltipDirective,
    TranslatePipe,
  ],
  templateUrl: './widget-frame.component.html',
  styleUrl: './widget-frame.component.scss',
})
export class WidgetFrameComponent {
  @Input({ required: true }) widget!: Widget<any>;
  @Input({ required: true }) heading: Message | undefined = '';
  /** Whether somebody has typed the heading, which then is no message key. */
  @Input({ transform: booleanAttribute }) typed = false;

  @ContentChild('body', { static: true }) protected readonly body!: TemplateRef<unknown>;
  @ContentChild('settings', { static: true }) protected readonly settings: TemplateRef<unknown> | null = null;

  protected readonly placeholders = [150, 200, 100, 200];

  protected get reader(): ReadingWidget<any, unknown> | null {
    return this.widget instanceof ReadingWidget ? this.widget : null;
  }
}

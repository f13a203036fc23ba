import { type ApplicationRef, type ComponentRef, createComponent, type Type } from '@angular/core';

/** Shows a component from code, where no template has a place for it. It stays until it is destroyed. */
export function showComponent<T>(app: ApplicationRef, component: Type<T>, inputs: object): ComponentRef<T> {
  const shown = createComponent(component, { environmentInjector: app.injector });
  for (const [name, value] of Object.entries(inputs)) shown.setInput(name, value);
  app.attachView(shown.hostView);
  return shown;
}

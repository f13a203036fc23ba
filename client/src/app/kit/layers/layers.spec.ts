import { TestBed } from '@angular/core/testing';
import { Layers } from './layers';

it('gives the focus back over a layer that went before', () => {
  const layers = TestBed.inject(Layers);
  const button = () => document.createElement('button');
  const opener = button();
  document.body.append(opener);
  opener.focus();

  const open = () => {
    const element = document.createElement('div');
    element.append(button());
    const leave = layers.add({ element, modal: true, close: () => true });
    element.querySelector('button')!.focus();
    return leave;
  };
  const leaveSheet = open();
  const leavePopup = open();
  leaveSheet();
  leavePopup();
  expect(document.activeElement).toBe(opener);
  opener.remove();
});

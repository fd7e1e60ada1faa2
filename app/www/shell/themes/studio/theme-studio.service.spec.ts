/*
 * Tests the studio service together with the real themes service and token storage, while the
 * server, the session's person, the question dialog, the toasts and the sample floor are replaced.
 * A save runs through changeStored, which applies the change to onServer and, if isTaken agrees,
 * hands the result back through store, as news from another till would arrive. Before each test
 * "garden" is stored, "solva" is in use and the studio is open. The preview and other effects run
 * at a tick, so tests tick before they check what effects do.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { demoMode } from '../../../core/demo/demo-mode';
import { AuthService } from '../../../core/session/auth.service';
import { Personnel } from '../../../core/session/session-records';
import { TokenStorageService } from '../../../core/session/token-storage.service';
import { RestSettingsService } from '../../../core/settings/rest-settings.service';
import { Toasts } from '../../../core/toasts/toasts';
import { ConfirmService } from '../../window/confirm.service';
import { CustomTheme } from '../custom-theme';
import { CustomThemesService } from '../custom-themes.service';
import { randomThemeVars } from '../random-theme';
import { SAMPLE_FLOOR } from './sample-floor';
import { ThemeStudioService } from './theme-studio.service';

/**
 * The id doubles as the name, and the values are random, so tests compare only values they have
 * set themselves.
 */
const theme = (id: string): CustomTheme => ({ id, name: id, dark: true, vars: randomThemeVars(true) });
const [garden, cellar] = [theme('garden'), theme('cellar')];

const personnel = signal<Personnel | null>(null);
/** What the server has; this till may not have heard of all of it. */
let onServer: CustomTheme[];
/**
 * Agrees by default; a single false makes one save fail.
 */
const isTaken = vi.fn(async () => true);
const ask = vi.fn();
const toasts = { success: vi.fn(), error: vi.fn() };
const floor = { leaveSampleDesk: vi.fn(async () => {}), reloadRooms: vi.fn(async () => {}) };
const root = document.documentElement;
let studio: ThemeStudioService;

/** The business's themes, as this or another till has stored them. */
function store(...custom_themes: CustomTheme[]): void {
  // Sets both sides, the server and what this till knows. A test that assigns onServer alone
  // creates a change this till hasn't heard of.
  onServer = custom_themes;
  TestBed.inject(TokenStorageService).setRest({ _id: 'r1', settings: { custom_themes } });
  TestBed.tick();
}

beforeEach(() => {
  vi.clearAllMocks();
  // The change is applied to what the server has, not to this till's list, and nothing is stored
  // when isTaken refuses.
  const changeStored: RestSettingsService['changeStored'] = async (_, change) => {
    const changed = change(onServer) as CustomTheme[];
    if (!(await isTaken())) return false;
    store(...changed);
    return true;
  };
  root.dataset['theme'] = 'solva';
  personnel.set({ email: 'ayse' });
  TestBed.configureTestingModule({
    providers: [
      { provide: AuthService, useValue: { currentPersonnel: personnel } },
      { provide: RestSettingsService, useValue: { changeStored } },
      { provide: ConfirmService, useValue: { ask } },
      { provide: Toasts, useValue: toasts },
      { provide: SAMPLE_FLOOR, useValue: floor },
    ],
  });
  studio = TestBed.inject(ThemeStudioService);
  store(garden);
  studio.open();
  // Runs the effect that puts the preview on the page, which the first test sees as "ct-trial".
  TestBed.tick();
});

const names = () => studio.list().map(({ name }) => name);

it('shows the theme and a sample floor on the real screens, and gives both back', async () => {
  expect([studio.selected(), root.dataset['theme'], demoMode()]).toEqual(['solva', 'ct-trial', true]);
  expect(floor.reloadRooms).toHaveBeenCalledTimes(1);
  studio.select('ct-garden');
  // An own theme is selected first, so this edits "garden" itself and makes no copy.
  studio.setVar('--color-primary', '#ff0000');
  TestBed.tick();
  expect(document.getElementById('kavro-trial-theme')?.textContent).toContain('--color-primary:#ff0000;');

  // The first answer keeps the studio open with its changes; the second gives them up.
  ask.mockResolvedValueOnce(false).mockResolvedValueOnce(true);
  expect([await studio.close(), studio.isOpen(), studio.dirty()]).toEqual([false, true, true]);
  expect(await studio.close()).toBe(true);
  TestBed.tick();
  expect([studio.isOpen(), studio.dirty(), root.dataset['theme'], demoMode()]).toEqual([
    false,
    false,
    'solva',
    false,
  ]);
  // Once, though close ran twice: the refused close returns before it reaches the floor.
  expect(floor.leaveSampleDesk).toHaveBeenCalledOnce();
});

it.each([
  ['a colour', () => studio.setVar('--color-primary', '#ff0000'), 'THEME_EDITOR.COPY_NAME'],
  ['the name', () => studio.setName('  Teras '), 'Teras'],
  ['the dark flag', () => studio.toggleDark(), 'THEME_EDITOR.COPY_NAME'],
  ['one group at random', () => studio.randomize('brand'), 'THEME_EDITOR.COPY_NAME'],
])('changes a copy of a built-in theme: %s', (_, change, name) => {
  studio.select('dark');
  const before = studio.current();
  change();
  // The second change must land in the copy made by the first; another copy would add a third
  // name. Names appear as translation keys here.
  studio.setVar('--border', '2px');
  expect(names()).toEqual(['garden', name]);
  expect(studio.current()).toMatchObject({ custom: true, name, vars: { '--border': '2px' } });
  studio.select('dark');
  expect(studio.current()).toEqual(before);
});

it('makes no copy when nothing changes', () => {
  // The same value, a blank name and the same name are each turned away before a copy of the
  // built-in theme is made.
  studio.setVar('--border', studio.current().vars['--border']);
  studio.setName(' ');
  studio.setName(studio.current().name);
  expect(studio.dirty()).toBe(false);
});

it('falls back to the theme in use when the selected one is gone', () => {
  studio.addTheme();
  expect([studio.isInUse(), names()]).toEqual([false, ['garden', 'THEME_EDITOR.NEW_NAME']]);
  // Discarding drops the new theme from the list, so the selection falls back to the theme of the
  // device.
  studio.discard();
  expect(studio.selected()).toBe('solva');
  studio.select('ct-garden');
  studio.remove();
  expect([studio.selected(), studio.dirty()]).toEqual(['solva', true]);
});

it('follows a theme that the account menu chooses meanwhile', () => {
  studio.select('ct-garden');
  // The studio follows in an effect, hence the tick. The page keeps "ct-trial", because the open
  // studio still previews.
  TestBed.inject(CustomThemesService).useOnThisDevice('dark');
  TestBed.tick();
  expect([studio.selected(), studio.isInUse(), root.dataset['theme']]).toEqual(['dark', true, 'ct-trial']);
});

it('keeps unsaved changes when another till saves its own', () => {
  store(garden, cellar);
  expect(names()).toEqual(['garden', 'cellar']);
  studio.select('ct-garden');
  studio.setName('Bahçe');
  // The other till has removed "garden", but its new name here is an unsaved change, so it
  // survives and is put after the stored themes.
  store(cellar);
  expect([names(), studio.saved()]).toEqual([['cellar', 'Bahçe'], [cellar]]);
});

it('saves its own changes alone, over what other tills have saved meanwhile', async () => {
  const attic = theme('attic');
  store(garden, cellar);
  studio.select('ct-garden');
  studio.remove();
  studio.select('ct-cellar');
  studio.setName('Kiler');
  // Assigned without store, so this till doesn't know "attic". Saving drops "garden", which was
  // removed here, replaces "cellar" with "Kiler" and keeps "attic", which appears in neither list
  // of this till.
  onServer = [garden, cellar, attic];
  await studio.save();
  expect(onServer.map(({ name }) => name)).toEqual(['Kiler', 'attic']);
  expect([names(), studio.dirty()]).toEqual([['Kiler', 'attic'], false]);
});

it('saves a changed theme before this device uses it', async () => {
  studio.select('ct-garden');
  studio.setName('Bahçe');
  isTaken.mockResolvedValueOnce(false);
  // The failed save ends use before it touches the device, so "solva" stays in use and the change
  // stays unsaved.
  await studio.use();
  expect([studio.deviceTheme(), studio.dirty(), studio.saving()]).toEqual(['solva', true, false]);

  // Deliberately not awaited: a second save during the first returns false at once.
  const saving = studio.save();
  expect(await studio.save()).toBe(false);
  // The running save took its list at the start, so it stores "Bahçe", while "Teras" remains as an
  // unsaved change on top.
  studio.setName('Teras');
  expect([await saving, studio.saved()[0].name, names()]).toEqual([true, 'Bahçe', ['Teras']]);

  // Saves "Teras" first, which is why nothing is left unsaved afterwards.
  await studio.use();
  expect([localStorage.getItem('theme'), studio.isInUse(), studio.dirty()]).toEqual([
    'ct-garden',
    true,
    false,
  ]);
});

it('leaves the real tables to whoever takes over the till', () => {
  studio.addTheme();
  // With nobody signed in, the studio shuts without asking, and the unsaved theme goes with it.
  personnel.set(null);
  TestBed.tick();
  expect([studio.isOpen(), studio.dirty(), demoMode()]).toEqual([false, false, false]);
});

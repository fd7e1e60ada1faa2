import { ORDER_PLATFORMS, PLATFORMS } from '../../checks/platforms/platforms';
import { BUSINESS_SECTORS, SECTOR_SETTING_KEY, normalizeSector } from '../../core/languages/sectors';
import { numberOf, recordOf, textOf } from '../../core/records/server-record';
import { RestSettings } from '../../core/session/session-records';
import { printerByName, readReceiptPrinters } from '../../core/settings/receipt-printers';
import { BACKGROUND_PATTERNS, DEFAULT_FATURA_LIMIT } from '../../core/settings/setting-choices';
import { readWholeNumber } from '../../core/settings/setting-values';
import { RowChoice } from '../../shell/settings/choice-row.component';
import {
  DEFAULT_FLOOR_VIEW_PREFS,
  FloorPlanSettings,
  readFloorPlanSettings,
} from '../../tables/floor/floor-settings';
import { Business, PreferenceGroup, Switch, Typed, eitherOf, isOn, oneOf, onOff, titled } from './preference';
import { USUAL_ZONE, zoneChoices } from './time-zones';

const sizes = (['NORMAL', 'BIG', 'HUGE'] as const).map((size, i) => ({
  value: ['normal', 'buyuk', 'cok_buyuk'][i],
  text: `SETTINGS.ORDER_RECEIPT.CHECK_NO_SIZE.${size}`,
}));
const left = { value: 'left', text: 'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_DESK_POSITION.LEFT' };
const right = { value: 'right', text: 'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_DESK_POSITION.RIGHT' };

/** Everything that a business can prefer, in the order of the page. */
export const PREFERENCE_GROUPS: readonly PreferenceGroup[] = [
  {
    title: 'SETTINGS.PREFERENCES.GROUPS.ORDER_SCREEN',
    rows: [
      onOff('siparis_sonrasi_kilitle', 'SETTINGS.ORDER_RECEIPT.POST_ORDER_LOCK.'),
      onOff('siparis_fiyat_degistir', 'SETTINGS.ORDER_RECEIPT.PRICE_CHANGE.', { usual: true }),
      onOff('urun_fiyat_bir_kere_degis', 'SETTINGS.ORDER_RECEIPT.PRICE_CHANGE_ONCE.'),
      onOff('sepet_fiyat_kalici_kaydet', 'SETTINGS.ORDER_RECEIPT.PRICE_SAVE_PERMANENT.'),
      onOff('siparis_ekraninda_urun_resimlerini_gizle', 'SETTINGS.ORDER_RECEIPT.HIDE_PRODUCT_IMAGES.'),
      onOff(
        'siparis_ekraninda_resimsiz_urun_placeholder_gizle',
        'SETTINGS.PREFERENCES.IMAGE_ONLY_WITH_PHOTO.',
        {
          isShown: ({ settings }) => !isOn(settings['siparis_ekraninda_urun_resimlerini_gizle']),
        },
      ),
      onOff('favori_urunler_hep_gozuksun', 'SETTINGS.PREFERENCES.FAVORITES_ALWAYS.'),
      onOff('sepet_ayni_urun_birlestir', 'SETTINGS.PREFERENCES.BASKET_MERGE_SAME_PRODUCT.'),
      onOff(
        'sepet_eksi_yarim',
        'SETTINGS.PREFERENCES.BASKET_HALF_ON_LAST_DECREASE.',
        unlessCosmetics('sepet_eksi_yarim'),
      ),
      onOff(
        'recete_silme_envanter',
        'SETTINGS.PREFERENCES.RECIPE_DELETE_INVENTORY.',
        unlessCosmetics('recete_silme_envanter'),
      ),
    ],
  },
  {
    title: 'SETTINGS.ORDER_RECEIPT.TABLE_COVER.SECTION',
    ...unlessCosmetics(),
    rows: [
      onOff('kuver_sor', 'SETTINGS.ORDER_RECEIPT.TABLE_COVER.ASK_COVER.', { usual: true }),
      onOff('kuver_cinsiyet_detay', 'SETTINGS.ORDER_RECEIPT.TABLE_COVER.GUEST_BREAKDOWN.', {
        isShown: ({ settings }) => isOn(settings['kuver_sor'], true),
      }),
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.GROUPS.APPROVALS',
    rows: [
      onOff('cancel_send_notice', 'SETTINGS.ORDER_RECEIPT.APPROVAL_NOTICE.'),
      onOff('cari_send_notice', 'SETTINGS.ORDER_RECEIPT.CARI_APPROVAL_NOTICE.'),
      onOff('pavo_cancel_send_notice', 'SETTINGS.ORDER_RECEIPT.PAVO_CANCEL_APPROVAL_NOTICE.'),
      {
        kind: 'notice',
        title: 'SETTINGS.ORDER_RECEIPT.APPROVAL_NOTICE_NO_MANAGER',
        isWarning: true,
        isShown: ({ settings, manager_email }) =>
          !textOf(manager_email).replace(/[\s,]/g, '') &&
          ['cancel_send_notice', 'cari_send_notice', 'pavo_cancel_send_notice'].some((key) =>
            isOn(settings[key]),
          ),
      },
      onOff(
        'adisyonda_ikram_urun_varsa_iskonto_engelle',
        'SETTINGS.ORDER_RECEIPT.BLOCK_DISCOUNT_WITH_IKRAM.',
      ),
    ],
  },
  {
    title: 'SETTINGS.ORDER_RECEIPT.PAY_EDIT_RULES.SECTION',
    rows: [
      onOff('walkin_masalar_online_kapatilmasin', 'SETTINGS.ORDER_RECEIPT.PAY_EDIT_RULES.WALKIN_NO_ONLINE.'),
      onOff('online_masa_kapamasi_parcali_odeme', 'SETTINGS.ORDER_RECEIPT.PAY_EDIT_RULES.PARTIAL_ALLOWED.', {
        usual: true,
      }),
      onOff(
        'online_masa_kapamasi_tutar_girerek',
        'SETTINGS.ORDER_RECEIPT.PAY_EDIT_RULES.AMOUNT_ENTRY_ALLOWED.',
        {
          usual: true,
        },
      ),
      onOff(
        'deliveryhero_edenred_online_sadece_edenred_online',
        'SETTINGS.ORDER_RECEIPT.PAY_EDIT_RULES.EDENRED_STRICT.',
        unlessCosmetics('deliveryhero_edenred_online_sadece_edenred_online'),
      ),
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.GROUPS.PRINTING',
    text: 'SETTINGS.PREFERENCES.GROUPS.PRINTING_DESC',
    rows: [
      onOff('noprint', 'SETTINGS.PREFERENCES.DISABLE_PRINTING.', { warns: true }),
      {
        ...oneOf('fallback_printer', 'SETTINGS.PREFERENCES.FALLBACK_PRINTER.', [
          { value: '', text: 'SETTINGS.PREFERENCES.FALLBACK_PRINTER.DEFAULT' },
        ]),
        choices: ({ settings }) => [
          { value: '', text: 'SETTINGS.PREFERENCES.FALLBACK_PRINTER.DEFAULT' },
          ...printersOf(settings).map(({ name }) => ({ value: name, text: name })),
        ],
        // A printer that is gone prints nothing: the receipt printer steps in.
        read: (settings) =>
          printerByName(printersOf(settings), textOf(settings['fallback_printer']))?.name ?? '',
      },
      onOff('iptal_print_cancel', 'SETTINGS.ORDER_RECEIPT.CANCEL_PRINT.'),
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.GROUPS.ORDER_TICKET',
    text: 'SETTINGS.PREFERENCES.GROUPS.ORDER_TICKET_DESC',
    rows: [
      oneOf('receipt_cek_no_size', 'SETTINGS.ORDER_RECEIPT.CHECK_NO_SIZE.', sizes, {
        isIdle: printsNoNumber,
      }),
      eitherOf(
        'order_ticket_no_position',
        'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_NO_POSITION.',
        [left, right],
        {
          isIdle: printsNoNumber,
        },
      ),
      onOff('order_ticket_hide_adisyon_no', 'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_HIDE_NO.'),
      eitherOf('order_ticket_desk_position', 'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_DESK_POSITION.', [
        right,
        left,
      ]),
      oneOf('order_ticket_desk_size', 'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_DESK_SIZE.', sizes),
      eitherOf('order_ticket_item_size', 'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_ITEM_SIZE.', [
        { value: 'buyuk', text: 'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_ITEM_SIZE.BIG' },
        { value: 'normal', text: 'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_ITEM_SIZE.NORMAL' },
      ]),
      onOff('order_ticket_top_margin', 'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_TOP_MARGIN.'),
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.GROUPS.BILL',
    text: 'SETTINGS.PREFERENCES.GROUPS.BILL_DESC',
    rows: [
      onOff('print_close', 'SETTINGS.ORDER_RECEIPT.PRINT_CLOSE.'),
      onOff('receipt_show_pos_no', 'SETTINGS.ORDER_RECEIPT.RECEIPT_SHOW_POS_NO.'),
      onOff('receipt_print_paid_items', 'SETTINGS.ORDER_RECEIPT.RECEIPT_PAID_ITEMS.'),
      oneOf('bill_cek_no_size', 'SETTINGS.ORDER_RECEIPT.BILL_CHECK_NO_SIZE.', sizes),
      {
        kind: 'count',
        ...titled('SETTINGS.ORDER_RECEIPT.BILL_COPY_COUNT.'),
        least: 1,
        most: 10,
        read: (settings) => readWholeNumber(settings['how_many_bill'], 1, 10, 1),
        write: (count) => () => ({ how_many_bill: count }),
      },
      onOff('adisyon_items_big', 'SETTINGS.ORDER_RECEIPT.ADISYON_ITEMS_BIG.'),
      onOff('receipt_print_item_notes', '', { usual: true, ...noteTexts('ITEM_NOTES') }),
      onOff('receipt_print_item_notes_bold', '', noteTexts('ITEM_NOTES_BOLD')),
      eitherOf(
        'receipt_general_note_position',
        '',
        [
          { value: 'bottom', text: 'SETTINGS.ORDER_RECEIPT.NOTE_PRINTING.POSITION_BOTTOM' },
          { value: 'top', text: 'SETTINGS.ORDER_RECEIPT.NOTE_PRINTING.POSITION_TOP' },
        ],
        noteTexts('GENERAL_NOTE_POSITION'),
      ),
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.GROUPS.END_OF_DAY',
    rows: [
      onOff('reset_number', 'SETTINGS.ORDER_RECEIPT.RESET_NUMBER.'),
      onOff('acik_masa_varsa_gunsonu_alma', 'SETTINGS.ORDER_RECEIPT.BLOCK_END_DAY_OPEN_TABLE.'),
      oneOf('gunsonu_timezone', 'SETTINGS.ORDER_RECEIPT.AUTO_CLOSE.TIMEZONE.', zoneChoices('en'), {
        usual: USUAL_ZONE,
        choices: (_, language) => zoneChoices(language),
      }),
      onOff('gunsonu_auto', 'SETTINGS.ORDER_RECEIPT.AUTO_CLOSE.TOGGLE.'),
      {
        kind: 'time',
        ...titled('SETTINGS.ORDER_RECEIPT.AUTO_CLOSE.TIME.'),
        isShown: ({ settings }) => isOn(settings['gunsonu_auto']),
        read: closingTime,
        write: (time) => {
          const [gunsonu_auto_h, gunsonu_auto_m] = time.split(':');
          return gunsonu_auto_m ? () => ({ gunsonu_auto_h, gunsonu_auto_m }) : null;
        },
      },
      {
        kind: 'notice',
        title: 'SETTINGS.ORDER_RECEIPT.AUTO_CLOSE.INFO',
        isShown: ({ settings }) => isOn(settings['gunsonu_auto']),
        facts: (settings) => ({
          time: closingTime(settings),
          tz: textOf(settings['gunsonu_timezone']) || USUAL_ZONE,
        }),
      },
      onOff('gunsonu_urun_satis_raporu', 'SETTINGS.ORDER_RECEIPT.GUNSONU_PRODUCT_SALES.'),
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.ONLINE_ORDERS.SECTION',
    ...unlessCosmetics(...ORDER_PLATFORMS.map((platform) => PLATFORMS[platform].settings.enabled)),
    rows: [
      onOff('online_siparise_urun_ekle', 'SETTINGS.PREFERENCES.ONLINE_ORDERS.ADD_ITEMS.'),
      onOff('entegrasyon_otomatik_iptal', 'SETTINGS.PREFERENCES.ONLINE_ORDERS.AUTO_CANCEL_ITEMS.', {
        usual: true,
      }),
      onOff('show_previous_orders_length', 'SETTINGS.PREFERENCES.ONLINE_ORDERS.PREVIOUS_ORDERS.'),
      onOff(
        'show_previous_orders_length_receipt',
        'SETTINGS.PREFERENCES.ONLINE_ORDERS.PREVIOUS_ORDERS_RECEIPT.',
      ),
      onOff('close_desk_delete_noti', 'SETTINGS.PREFERENCES.ONLINE_ORDERS.HIDE_CLOSED_DESK.'),
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.GROUPS.PAVO',
    rows: [
      onOff(
        'pavo_multinet_harici',
        'SETTINGS.PREFERENCES.PAVO_MULTINET_EXTERNAL.',
        unlessCosmetics('pavo_multinet_harici'),
      ),
      onOff(
        'pavo_metropol_harici',
        'SETTINGS.PREFERENCES.PAVO_METROPOL_EXTERNAL.',
        unlessCosmetics('pavo_metropol_harici'),
      ),
      onOff('pavo_kredi_menu_goster', 'SETTINGS.PREFERENCES.PAVO_CREDIT_MENU.'),
      onOff('pavo_cari_yonlendir', 'SETTINGS.PREFERENCES.PAVO_CARI_ROUTE.'),
      onOff('online_otomatik_pavo_fis', 'SETTINGS.PREFERENCES.PAVO_ONLINE_AUTO_RECEIPT.'),
      {
        kind: 'number',
        ...titled('SETTINGS.PREFERENCES.PAVO_FATURA_LIMIT.'),
        read: (settings) => `${limitOf(settings['fatura_limit'])}`,
        write: (typed) => () => ({ fatura_limit: limitOf(Math.trunc(Number(typed))) }),
      },
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.GROUPS.KAMPO',
    ...unlessCosmetics('kampo_direct_payment', 'kampo_yeni_sistem', 'kampo_bakiye_kodu'),
    rows: [
      onOff('kampo_direct_payment', 'SETTINGS.PREFERENCES.KAMPO_DIRECT_PAYMENT.'),
      onOff('kampo_yeni_sistem', 'SETTINGS.PREFERENCES.KAMPO_YENI_SISTEM.'),
      onOff('kampo_bakiye_kodu', 'SETTINGS.PREFERENCES.KAMPO_BAKIYE_KODU.'),
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.MARKET_SECTION',
    rows: [onOff('market', 'SETTINGS.PREFERENCES.MARKET_MODULE.')],
  },
  {
    title: 'SETTINGS.PREFERENCES.GROUPS.FLOOR_PLAN',
    rows: [
      floorSwitch('enabled', 'FLOOR_PLAN.SETTINGS.ENABLED_TITLE', {
        text: 'FLOOR_PLAN.SETTINGS.ENABLED_DESC',
      }),
      {
        kind: 'choice',
        title: 'FLOOR_PLAN.SETTINGS.DEFAULT_VIEW_TITLE',
        isShown: hasPlans,
        choices: () => [
          { value: 'auto', text: 'FLOOR_PLAN.SETTINGS.VIEW_AUTO' },
          { value: 'grid', text: 'FLOOR_PLAN.VIEW.GRID' },
          { value: 'floor', text: 'FLOOR_PLAN.VIEW.FLOOR' },
        ],
        read: (settings) => planSettings(settings).default_view,
        write: (default_view) => changeFloor({ default_view }),
      },
      floorSwitch('fill_screen', 'FLOOR_PLAN.SETTINGS.FILL_TITLE', { isShown: hasPlans }),
      {
        kind: 'several',
        title: 'FLOOR_PLAN.SETTINGS.SHOW_TITLE',
        isShown: hasPlans,
        boxes: [
          shownOnTables('total', 'FLOOR_PLAN.SETTINGS.SHOW_TOTAL'),
          shownOnTables('duration', 'FLOOR_PLAN.SETTINGS.SHOW_DURATION'),
          shownOnTables('guests', 'FLOOR_PLAN.SETTINGS.SHOW_GUESTS'),
          shownOnTables('waiter', 'FLOOR_PLAN.SETTINGS.SHOW_WAITER'),
        ],
      },
      minutes('duration_warn_min', 'FLOOR_PLAN.SETTINGS.WARN_MIN'),
      minutes('duration_alert_min', 'FLOOR_PLAN.SETTINGS.ALERT_MIN'),
      { kind: 'rotation', title: 'FLOOR_PLAN.SETTINGS.ROTATE_TITLE', isShown: hasPlans },
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.APPEARANCE.SECTION',
    rows: [
      oneOf(
        SECTOR_SETTING_KEY,
        'SETTINGS.PREFERENCES.APPEARANCE.SECTOR.',
        named(BUSINESS_SECTORS, 'SETTINGS.PREFERENCES.APPEARANCE.SECTOR.'),
        {
          kind: 'pictures',
        },
      ),
      oneOf(
        'ui_background_pattern',
        'SETTINGS.PREFERENCES.APPEARANCE.PATTERN.',
        named(BACKGROUND_PATTERNS, 'SETTINGS.PREFERENCES.APPEARANCE.PATTERN.'),
        { kind: 'pictures', drawing: 'pattern', usual: 'restaurant' },
      ),
      {
        kind: 'switch',
        ...titled('SETTINGS.PREFERENCES.APPEARANCE.OCCUPANCY.'),
        read: (settings) => settings['ui_saloon_occupancy'] !== 'off',
        write: (isShown) => () => ({ ui_saloon_occupancy: isShown ? 'line' : 'off' }),
      },
      {
        ...oneOf(
          'ui_saloon_occupancy',
          '',
          named(['line', 'dots'], 'SETTINGS.PREFERENCES.APPEARANCE.OCCUPANCY.'),
        ),
        kind: 'pictures',
        drawing: 'room',
        title: 'SETTINGS.PREFERENCES.APPEARANCE.OCCUPANCY.STYLE',
        text: undefined,
        isShown: ({ settings }) => settings['ui_saloon_occupancy'] !== 'off',
      },
      {
        ...onOff('ui_saloon_online_window', 'SETTINGS.PREFERENCES.APPEARANCE.ONLINE_WINDOW.'),
        read: (settings) => settings['ui_saloon_online_window'] !== false,
      },
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.PERSONNEL_LOGIN.SECTION',
    rows: [onOff('personnel_pin_auto_unlock', 'SETTINGS.PREFERENCES.PERSONNEL_LOGIN.AUTO_UNLOCK.')],
  },
];

/** A cosmetics store sees this only while one of the keys is on, so that it can be switched off. */
function unlessCosmetics(...keys: string[]): { isShown: (now: Business) => boolean } {
  const isPlainlyOn = (value: unknown) => [true, 1, '1', 'true'].some((on) => on === value);
  return {
    isShown: ({ settings }) =>
      normalizeSector(settings[SECTOR_SETTING_KEY]) !== 'cosmetics_store' ||
      keys.some((key) => isPlainlyOn(settings[key])),
  };
}

function noteTexts(name: string): { title: string; text: string } {
  const key = `SETTINGS.ORDER_RECEIPT.NOTE_PRINTING.${name}`;
  return { title: `${key}_TITLE`, text: `${key}_DESC` };
}

function named(values: readonly string[], name: string): RowChoice<string>[] {
  return values.map((value) => ({ value, text: name + value.toUpperCase() }));
}

const printersOf = (settings: RestSettings) => readReceiptPrinters(settings['order_receipt_printers']);

function printsNoNumber({ settings }: Business): boolean {
  return isOn(settings['order_ticket_hide_adisyon_no']);
}

function closingTime(settings: RestSettings): string {
  return ['gunsonu_auto_h', 'gunsonu_auto_m']
    .map((key) => (textOf(settings[key]) || '0').padStart(2, '0'))
    .join(':');
}

function limitOf(value: unknown): number {
  const limit = numberOf(value) ?? 0;
  return limit > 0 ? limit : DEFAULT_FATURA_LIMIT;
}

const planSettings = (settings: RestSettings) => readFloorPlanSettings(settings['floor_plan']);

function hasPlans({ settings }: Business): boolean {
  return planSettings(settings).enabled;
}

/** The record is stored whole, also with what another version of the pages keeps in it. */
function changeFloor(change: Partial<FloorPlanSettings> | object, show: object = {}) {
  return ({ floor_plan }: RestSettings) => {
    const stored = recordOf(floor_plan);
    const { show: usual, ...others } = DEFAULT_FLOOR_VIEW_PREFS;
    return {
      floor_plan: {
        ...others,
        ...stored,
        ...change,
        show: { ...usual, ...recordOf(stored?.['show']), ...show },
      },
    };
  };
}

function floorSwitch(
  field: 'enabled' | 'fill_screen',
  title: string,
  more: Pick<Switch, 'text' | 'isShown'>,
): Switch {
  return {
    kind: 'switch',
    title,
    read: (settings) => planSettings(settings)[field],
    write: (value) => changeFloor({ [field]: value }),
    ...more,
  };
}

function shownOnTables(what: keyof FloorPlanSettings['show'], title: string): Switch {
  return {
    kind: 'switch',
    title,
    read: (settings) => planSettings(settings).show[what],
    write: (isShown) => changeFloor({}, { [what]: isShown }),
  };
}

function minutes(field: 'duration_warn_min' | 'duration_alert_min', title: string): Typed {
  return {
    kind: 'number',
    title,
    text: 'FLOOR_PLAN.SETTINGS.DURATION_TITLE',
    isShown: hasPlans,
    read: (settings) => `${planSettings(settings)[field]}`,
    write: (typed) => {
      const value = typed ? Math.round(Number(typed)) : NaN;
      return value >= 1 && value <= 1440 ? changeFloor({ [field]: value }) : null;
    },
  };
}

/*
 * Describes the preferences page as data: groups of rows that know when they are shown, how to
 * read their value from the settings and how to turn a new value into a change. The writers
 * defined here save nothing; they return a function from the present settings to a patch, or null
 * when the input can't be used. Floor plan rows share one nested record, which changeFloor merges.
 * The list is built while the module loads, so helpers called directly in it must be hoisted
 * functions; constants declared below it may be used only inside callbacks.
 */
import { ORDER_PLATFORMS, PLATFORMS } from '../../checks/platforms/platforms';
import { typedAmount } from '../../core/formats/typed-amount';
import { BUSINESS_SECTORS } from '../../core/languages/sectors';
import { recordOf, textOf } from '../../core/records/server-record';
import { RestSettings } from '../../core/session/session-records';
import { printerByName } from '../../core/settings/receipt-printers';
import { Setting, anySet, choice } from '../../core/settings/setting';
import { BACKGROUND_PATTERNS, TEXT_SIZES, USUAL_ZONE } from '../../core/settings/setting-choices';
import { SETTINGS } from '../../core/settings/settings';
import { RowChoice } from '../../shell/settings/choice-row.component';
import { Edit } from '../../shell/settings/settings-form';
import {
  DEFAULT_FLOOR_VIEW_PREFS,
  FloorPlanSettings,
  readFloorPlanSettings,
} from '../../tables/floor/floor-settings';
import { Business, PreferenceGroup, Switch, Typed, changeTo, oneOf, onOff, titled } from './preference';
import { zoneChoices } from './time-zones';

/**
 * The notice about a missing manager looks at these. An approval that gets a switch but isn't
 * added here won't bring up that notice.
 */
const approvals = [
  SETTINGS.isCancelApprovalRequired,
  SETTINGS.isCariApprovalRequired,
  SETTINGS.isPavoCancelApprovalRequired,
];
/** Whether the server ends the day by itself. */
const endsByItself = anySet('gunsonu_auto');
/**
 * Only the zone values are taken from the English list, to say what is allowed. The texts that
 * people read are made later, in their own language, by the row itself.
 */
const timeZone = choice(
  'gunsonu_timezone',
  zoneChoices('en').map(({ value }) => value),
  USUAL_ZONE,
);

/**
 * Pairs texts and values by position: NORMAL with the first of TEXT_SIZES, BIG with the second,
 * HUGE with the third. Reordering that list would put the wrong text on a size.
 */
const sizes = (['NORMAL', 'BIG', 'HUGE'] as const).map((size, i) => ({
  value: TEXT_SIZES[i],
  text: `SETTINGS.ORDER_RECEIPT.CHECK_NO_SIZE.${size}`,
}));
/**
 * Shared by two rows that list the sides in opposite order, which is why the two are separate
 * constants and not one list.
 */
const left = { value: 'left', text: 'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_DESK_POSITION.LEFT' } as const;
const right = { value: 'right', text: 'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_DESK_POSITION.RIGHT' } as const;

/** Everything that a business can prefer, in the order of the page. */
export const PREFERENCE_GROUPS: readonly PreferenceGroup[] = [
  {
    title: 'SETTINGS.PREFERENCES.GROUPS.ORDER_SCREEN',
    rows: [
      onOff(SETTINGS.shouldLockAfterOrder, 'SETTINGS.ORDER_RECEIPT.POST_ORDER_LOCK.'),
      onOff(SETTINGS.getAllowPriceChange, 'SETTINGS.ORDER_RECEIPT.PRICE_CHANGE.'),
      onOff(SETTINGS.getPriceChangeOnce, 'SETTINGS.ORDER_RECEIPT.PRICE_CHANGE_ONCE.'),
      onOff(SETTINGS.getSaveBasketPricePermanent, 'SETTINGS.ORDER_RECEIPT.PRICE_SAVE_PERMANENT.'),
      onOff(SETTINGS.shouldHideOrderScreenProductImages, 'SETTINGS.ORDER_RECEIPT.HIDE_PRODUCT_IMAGES.'),
      onOff(
        SETTINGS.shouldHidePlaceholderForProductsWithoutImage,
        'SETTINGS.PREFERENCES.IMAGE_ONLY_WITH_PHOTO.',
        {
          // With all pictures hidden, the question about products without one has no effect.
          // Hiding the row leaves its stored value alone, so it returns as it was.
          isShown: ({ settings }) => !SETTINGS.shouldHideOrderScreenProductImages.of(settings),
        },
      ),
      onOff(SETTINGS.areFavouritesAlwaysShown, 'SETTINGS.PREFERENCES.FAVORITES_ALWAYS.'),
      onOff(SETTINGS.shouldMergeSameBasketProduct, 'SETTINGS.PREFERENCES.BASKET_MERGE_SAME_PRODUCT.'),
      onOffOutsideCosmetics(
        SETTINGS.shouldHalveOnLastDecrease,
        'SETTINGS.PREFERENCES.BASKET_HALF_ON_LAST_DECREASE.',
      ),
      onOffOutsideCosmetics(
        SETTINGS.shouldAskInventoryOnDelete,
        'SETTINGS.PREFERENCES.RECIPE_DELETE_INVENTORY.',
      ),
    ],
  },
  {
    title: 'SETTINGS.ORDER_RECEIPT.TABLE_COVER.SECTION',
    ...unlessCosmetics(),
    rows: [
      onOff(SETTINGS.isKuverAsked, 'SETTINGS.ORDER_RECEIPT.TABLE_COVER.ASK_COVER.'),
      onOff(SETTINGS.shouldAskKuverDetail, 'SETTINGS.ORDER_RECEIPT.TABLE_COVER.GUEST_BREAKDOWN.', {
        // The breakdown of guests matters only while the cover is asked for at all.
        isShown: ({ settings }) => SETTINGS.isKuverAsked.of(settings),
      }),
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.GROUPS.APPROVALS',
    rows: [
      onOff(SETTINGS.isCancelApprovalRequired, 'SETTINGS.ORDER_RECEIPT.APPROVAL_NOTICE.'),
      onOff(SETTINGS.isCariApprovalRequired, 'SETTINGS.ORDER_RECEIPT.CARI_APPROVAL_NOTICE.'),
      onOff(SETTINGS.isPavoCancelApprovalRequired, 'SETTINGS.ORDER_RECEIPT.PAVO_CANCEL_APPROVAL_NOTICE.'),
      {
        kind: 'notice',
        title: 'SETTINGS.ORDER_RECEIPT.APPROVAL_NOTICE_NO_MANAGER',
        isWarning: true,
        // An address field with nothing but spaces and commas, such as " , ", counts as empty. The
        // notice then appears as soon as one of the approvals is on, and goes when all are off or
        // an address is filled in.
        isShown: ({ settings, manager_email }) =>
          !textOf(manager_email).replace(/[\s,]/g, '') && approvals.some((approval) => approval.of(settings)),
      },
      onOff(
        SETTINGS.shouldBlockDiscountWhenAdisyonHasIkramItem,
        'SETTINGS.ORDER_RECEIPT.BLOCK_DISCOUNT_WITH_IKRAM.',
      ),
    ],
  },
  {
    title: 'SETTINGS.ORDER_RECEIPT.PAY_EDIT_RULES.SECTION',
    rows: [
      onOff(SETTINGS.shouldKeepWalkinsOffline, 'SETTINGS.ORDER_RECEIPT.PAY_EDIT_RULES.WALKIN_NO_ONLINE.'),
      onOff(SETTINGS.canSplitOnlinePayment, 'SETTINGS.ORDER_RECEIPT.PAY_EDIT_RULES.PARTIAL_ALLOWED.'),
      onOff(
        anySet('online_masa_kapamasi_tutar_girerek', true),
        'SETTINGS.ORDER_RECEIPT.PAY_EDIT_RULES.AMOUNT_ENTRY_ALLOWED.',
      ),
      onOffOutsideCosmetics(
        SETTINGS.shouldKeepEdenredOnline,
        'SETTINGS.ORDER_RECEIPT.PAY_EDIT_RULES.EDENRED_STRICT.',
      ),
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.GROUPS.PRINTING',
    text: 'SETTINGS.PREFERENCES.GROUPS.PRINTING_DESC',
    rows: [
      onOff(SETTINGS.isReceiptPrintDisabled, 'SETTINGS.PREFERENCES.DISABLE_PRINTING.', { warns: true }),
      {
        ...oneOf(SETTINGS.getFallbackPrinterName, 'SETTINGS.PREFERENCES.FALLBACK_PRINTER.', [
          { value: '', text: 'SETTINGS.PREFERENCES.FALLBACK_PRINTER.DEFAULT' },
        ]),
        // Replaces the fixed list from oneOf, because the printers come from the settings of the
        // business. The entry with the empty value stays first and means that no particular
        // printer is chosen; read falls back to it when the saved name matches no printer.
        choices: ({ settings }) => [
          { value: '', text: 'SETTINGS.PREFERENCES.FALLBACK_PRINTER.DEFAULT' },
          ...printersOf(settings).map(({ name }) => ({ value: name, text: name })),
        ],
        // A printer that is gone prints nothing: the receipt printer steps in.
        read: (settings) =>
          printerByName(printersOf(settings), SETTINGS.getFallbackPrinterName.of(settings))?.name ?? '',
      },
      onOff(SETTINGS.shouldSkipCancelPrint, 'SETTINGS.ORDER_RECEIPT.CANCEL_PRINT.'),
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.GROUPS.ORDER_TICKET',
    text: 'SETTINGS.PREFERENCES.GROUPS.ORDER_TICKET_DESC',
    rows: [
      oneOf(SETTINGS.getCheckNoSize, 'SETTINGS.ORDER_RECEIPT.CHECK_NO_SIZE.', sizes, {
        isIdle: printsNoNumber,
      }),
      oneOf(
        SETTINGS.getOrderTicketNoPosition,
        'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_NO_POSITION.',
        [left, right],
        {
          isIdle: printsNoNumber,
        },
      ),
      onOff(SETTINGS.shouldHideOrderTicketAdisyonNo, 'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_HIDE_NO.'),
      oneOf(SETTINGS.getOrderTicketDeskPosition, 'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_DESK_POSITION.', [
        right,
        left,
      ]),
      oneOf(SETTINGS.getOrderTicketDeskSize, 'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_DESK_SIZE.', sizes),
      oneOf(SETTINGS.getOrderTicketItemSize, 'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_ITEM_SIZE.', [
        { value: 'buyuk', text: 'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_ITEM_SIZE.BIG' },
        { value: 'normal', text: 'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_ITEM_SIZE.NORMAL' },
      ]),
      onOff(SETTINGS.shouldPrintOrderTicketTopMargin, 'SETTINGS.ORDER_RECEIPT.ORDER_TICKET_TOP_MARGIN.'),
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.GROUPS.BILL',
    text: 'SETTINGS.PREFERENCES.GROUPS.BILL_DESC',
    rows: [
      onOff(SETTINGS.shouldPrintBillOnClose, 'SETTINGS.ORDER_RECEIPT.PRINT_CLOSE.'),
      onOff(SETTINGS.shouldShowAdisyonPosNo, 'SETTINGS.ORDER_RECEIPT.RECEIPT_SHOW_POS_NO.'),
      onOff(SETTINGS.shouldPrintReceiptPaidItems, 'SETTINGS.ORDER_RECEIPT.RECEIPT_PAID_ITEMS.'),
      oneOf(SETTINGS.getBillCheckNoSize, 'SETTINGS.ORDER_RECEIPT.BILL_CHECK_NO_SIZE.', sizes),
      {
        kind: 'count',
        ...titled('SETTINGS.ORDER_RECEIPT.BILL_COPY_COUNT.'),
        least: SETTINGS.getBillCopyCount.least,
        most: SETTINGS.getBillCopyCount.most,
        read: SETTINGS.getBillCopyCount.of,
        write: changeTo(SETTINGS.getBillCopyCount),
      },
      onOff(SETTINGS.shouldPrintAdisyonItemsBig, 'SETTINGS.ORDER_RECEIPT.ADISYON_ITEMS_BIG.'),
      onOff(SETTINGS.shouldPrintReceiptItemNotes, '', noteTexts('ITEM_NOTES')),
      onOff(SETTINGS.shouldPrintReceiptItemNotesBold, '', noteTexts('ITEM_NOTES_BOLD')),
      oneOf(
        SETTINGS.getReceiptGeneralNotePosition,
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
      onOff(anySet('reset_number'), 'SETTINGS.ORDER_RECEIPT.RESET_NUMBER.'),
      onOff(anySet('acik_masa_varsa_gunsonu_alma'), 'SETTINGS.ORDER_RECEIPT.BLOCK_END_DAY_OPEN_TABLE.'),
      oneOf(timeZone, 'SETTINGS.ORDER_RECEIPT.AUTO_CLOSE.TIMEZONE.', [], {
        // Takes the place of the empty list passed just before, so that the zones are named in the
        // language of the reader.
        choices: (_, language) => zoneChoices(language),
      }),
      onOff(endsByItself, 'SETTINGS.ORDER_RECEIPT.AUTO_CLOSE.TOGGLE.'),
      {
        kind: 'time',
        ...titled('SETTINGS.ORDER_RECEIPT.AUTO_CLOSE.TIME.'),
        isShown: ({ settings }) => endsByItself.of(settings),
        read: closingTime,
        // The two parts are stored as separate texts: "07:30" becomes hour "07" and minute "30". A
        // cleared field gives an empty text, whose split has no second part, and so null instead
        // of a change.
        write: (time) => {
          // The variable names are also the keys of the settings, used by the shorthand in the
          // next line; renaming one would store the value under another key.
          const [gunsonu_auto_h, gunsonu_auto_m] = time.split(':');
          // Tests a text and not a number, so the minute "00" passes and a full hour can be saved.
          return gunsonu_auto_m ? () => ({ gunsonu_auto_h, gunsonu_auto_m }) : null;
        },
      },
      {
        kind: 'notice',
        title: 'SETTINGS.ORDER_RECEIPT.AUTO_CLOSE.INFO',
        isShown: ({ settings }) => endsByItself.of(settings),
        // Values for the text of the notice, built from the same closingTime that the row above
        // reads, so that both show the same time.
        facts: (settings) => ({
          time: closingTime(settings),
          tz: SETTINGS.getDayEndZone.of(settings),
        }),
      },
      onOff(SETTINGS.shouldPrintGunsonuProductSales, 'SETTINGS.ORDER_RECEIPT.GUNSONU_PRODUCT_SALES.'),
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.ONLINE_ORDERS.SECTION',
    ...unlessCosmetics(...ORDER_PLATFORMS.map((platform) => anySet(PLATFORMS[platform].settings.enabled))),
    rows: [
      onOff(SETTINGS.canAddItemsToOnlineOrder, 'SETTINGS.PREFERENCES.ONLINE_ORDERS.ADD_ITEMS.'),
      onOff(SETTINGS.shouldClearCancelledOrders, 'SETTINGS.PREFERENCES.ONLINE_ORDERS.AUTO_CANCEL_ITEMS.'),
      onOff(anySet('show_previous_orders_length'), 'SETTINGS.PREFERENCES.ONLINE_ORDERS.PREVIOUS_ORDERS.'),
      onOff(
        anySet('show_previous_orders_length_receipt'),
        'SETTINGS.PREFERENCES.ONLINE_ORDERS.PREVIOUS_ORDERS_RECEIPT.',
      ),
      onOff(
        SETTINGS.shouldHideClosedDeskNotifications,
        'SETTINGS.PREFERENCES.ONLINE_ORDERS.HIDE_CLOSED_DESK.',
      ),
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.GROUPS.PAVO',
    rows: [
      onOffOutsideCosmetics(anySet('pavo_multinet_harici'), 'SETTINGS.PREFERENCES.PAVO_MULTINET_EXTERNAL.'),
      onOffOutsideCosmetics(anySet('pavo_metropol_harici'), 'SETTINGS.PREFERENCES.PAVO_METROPOL_EXTERNAL.'),
      onOff(anySet('pavo_kredi_menu_goster'), 'SETTINGS.PREFERENCES.PAVO_CREDIT_MENU.'),
      onOff(SETTINGS.shouldRouteCariPaymentToPavo, 'SETTINGS.PREFERENCES.PAVO_CARI_ROUTE.'),
      onOff(SETTINGS.shouldPrintOnlineReceipts, 'SETTINGS.PREFERENCES.PAVO_ONLINE_AUTO_RECEIPT.'),
      {
        kind: 'amount',
        ...titled('SETTINGS.PREFERENCES.PAVO_FATURA_LIMIT.'),
        read: (settings) => `${SETTINGS.getFaturaLimit.of(settings)}`,
        // Amounts are kept whole: a limit of 1250.9 is cut to 1250, not rounded up. Text that
        // typedAmount can't read gives null and changes nothing.
        write: (typed) => {
          // Taken out of its object and called on its own, as other readers in this list are, so
          // it must not depend on "this".
          const { key, of } = SETTINGS.getFaturaLimit;
          // Nothing typed means the usual one.
          const limit = typed ? typedAmount(typed) : 0;
          // Sends the new limit through the reader of the setting before it is stored, so what
          // gets saved is what the reader makes of it. For an empty field that is 0 going in and
          // the usual limit coming out.
          return limit === null ? null : () => ({ [key]: of({ [key]: Math.trunc(limit) }) });
        },
      },
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.GROUPS.KAMPO',
    ...unlessCosmetics(
      SETTINGS.isKampoDirectPaymentEnabled,
      SETTINGS.isKampoNewSystemEnabled,
      SETTINGS.isKampoBalanceCodeEnabled,
    ),
    rows: [
      onOff(SETTINGS.isKampoDirectPaymentEnabled, 'SETTINGS.PREFERENCES.KAMPO_DIRECT_PAYMENT.'),
      onOff(SETTINGS.isKampoNewSystemEnabled, 'SETTINGS.PREFERENCES.KAMPO_YENI_SISTEM.'),
      onOff(SETTINGS.isKampoBalanceCodeEnabled, 'SETTINGS.PREFERENCES.KAMPO_BAKIYE_KODU.'),
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.MARKET_SECTION',
    rows: [onOff(SETTINGS.isMarketEnabled, 'SETTINGS.PREFERENCES.MARKET_MODULE.')],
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
        // Goes through planSettings and not the raw record, as the other floor plan rows do, so
        // the value is read the same way everywhere.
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
      {
        ...oneOf(
          SETTINGS.getSector,
          'SETTINGS.PREFERENCES.APPEARANCE.SECTOR.',
          named(BUSINESS_SECTORS, 'SETTINGS.PREFERENCES.APPEARANCE.SECTOR.'),
          { kind: 'pictures' },
        ),
        write: changeSector,
      },
      oneOf(
        SETTINGS.getBackgroundPattern,
        'SETTINGS.PREFERENCES.APPEARANCE.PATTERN.',
        named(BACKGROUND_PATTERNS, 'SETTINGS.PREFERENCES.APPEARANCE.PATTERN.'),
        { kind: 'pictures', drawing: 'pattern' },
      ),
      {
        kind: 'switch',
        ...titled('SETTINGS.PREFERENCES.APPEARANCE.OCCUPANCY.'),
        read: showsOccupancy,
        // One setting holds both whether and how occupancy is shown. Switching off overwrites the
        // style, so switching on again starts with 'line', even if 'dots' was chosen before.
        write: (isShown) => changeTo(SETTINGS.getSaloonOccupancyStyle)(isShown ? 'line' : 'off'),
      },
      {
        ...oneOf(
          SETTINGS.getSaloonOccupancyStyle,
          '',
          named(['line', 'dots'], 'SETTINGS.PREFERENCES.APPEARANCE.OCCUPANCY.'),
        ),
        kind: 'pictures',
        drawing: 'room',
        title: 'SETTINGS.PREFERENCES.APPEARANCE.OCCUPANCY.STYLE',
        text: undefined,
        // While the setting is 'off', neither of the two pictures matches it, so the choice of
        // style is left out.
        isShown: ({ settings }) => showsOccupancy(settings),
      },
      onOff(SETTINGS.getSaloonOnlineWindow, 'SETTINGS.PREFERENCES.APPEARANCE.ONLINE_WINDOW.'),
    ],
  },
  {
    title: 'SETTINGS.PREFERENCES.PERSONNEL_LOGIN.SECTION',
    rows: [onOff(SETTINGS.shouldAutoUnlockPersonnelPin, 'SETTINGS.PREFERENCES.PERSONNEL_LOGIN.AUTO_UNLOCK.')],
  },
];

/** A cosmetics store sees this only while one of these is on, so that it can be switched off. */
function unlessCosmetics(...others: Setting<boolean>[]): { isShown: (now: Business) => boolean } {
  // Made to be spread into a group or passed along with a switch. Without any settings, as for the
  // table cover, some() is false and a cosmetics store never sees the group. In every other sector
  // the first test is enough and the settings aren't looked at.
  return {
    isShown: ({ settings }) =>
      SETTINGS.getSector.of(settings) !== 'cosmetics_store' || others.some((other) => other.of(settings)),
  };
}

/** A switch that a cosmetics store sees only while it is on. */
function onOffOutsideCosmetics(setting: Setting<boolean>, name: string): Switch {
  // The setting is its own exception, so in a cosmetics store the row disappears once it has been
  // switched off.
  return onOff(setting, name, unlessCosmetics(setting));
}

/** Shops begin without tickets; the kitchen of one that turns out to be a restaurant needs them. */
function changeSector(sector: string): Edit<RestSettings> {
  // The comparison needs the sector from before the change, so it is made inside the edit, on the
  // settings handed to it.
  return (settings) => {
    // Choosing restaurant where it is the sector already must not touch printing, since the
    // business may have disabled it on purpose.
    const becomesRestaurant = sector === 'restaurant' && SETTINGS.getSector.of(settings) !== sector;
    // Both values go into one patch. From cosmetics_store to restaurant it holds the sector and
    // the false that lets receipts print; the other way round it holds only the sector, because
    // spreading false adds nothing.
    return {
      [SETTINGS.getSector.key]: sector,
      ...(becomesRestaurant && { [SETTINGS.isReceiptPrintDisabled.key]: false }),
    };
  };
}

/**
 * These translation keys end in _TITLE and _DESC, so the rows pass an empty name and bring both
 * texts themselves. ITEM_NOTES gives a title key ending in NOTE_PRINTING.ITEM_NOTES_TITLE.
 */
function noteTexts(name: string): { title: string; text: string } {
  const key = `SETTINGS.ORDER_RECEIPT.NOTE_PRINTING.${name}`;
  return { title: `${key}_TITLE`, text: `${key}_DESC` };
}

/**
 * The name has to end with its dot, since the value is simply put behind it: 'line' becomes the
 * key ending in OCCUPANCY.LINE. A new value therefore needs a translation under its name in
 * capitals.
 */
function named<T extends string>(values: readonly T[], name: string): RowChoice<T>[] {
  return values.map((value) => ({ value, text: name + value.toUpperCase() }));
}

/**
 * Assigned only after the list above has been built, so the rows may call it in their callbacks
 * but not while the list is being made.
 */
const printersOf = SETTINGS.getOrderReceiptPrinters.of;

function showsOccupancy(settings: RestSettings): boolean {
  // Every style but 'off' counts as shown, so a further style would need no change here.
  return SETTINGS.getSaloonOccupancyStyle.of(settings) !== 'off';
}

/**
 * Marks the rows for the size and position of the number as idle, since they change nothing on a
 * ticket that doesn't print it.
 */
function printsNoNumber({ settings }: Business): boolean {
  return SETTINGS.shouldHideOrderTicketAdisyonNo.of(settings);
}

/**
 * Gives the two-digit form that a time field expects: hour "7" and minute "5" become "07:05". An
 * empty part counts as 0, so with nothing stored the time reads "00:00".
 */
function closingTime(settings: RestSettings): string {
  return ['gunsonu_auto_h', 'gunsonu_auto_m']
    .map((key) => (textOf(settings[key]) || '0').padStart(2, '0'))
    .join(':');
}

/**
 * The one way in which the rows read the floor plan. As a constant below the list, it can be used
 * only in callbacks or in functions that run later.
 */
const planSettings = (settings: RestSettings) => readFloorPlanSettings(settings['floor_plan']);

/**
 * Hides the rest of the floor plan rows while the plan is off; the switch that turns it on doesn't
 * use this and stays visible.
 */
function hasPlans({ settings }: Business): boolean {
  return planSettings(settings).enabled;
}

/** The record is stored whole, also with what another version of the pages keeps in it. */
function changeFloor(change: Partial<FloorPlanSettings> | object, show: object = {}) {
  // Receives the settings when the edit is applied, so the merge starts from the record as it is
  // then and not as it was when the row was drawn.
  return ({ floor_plan }: RestSettings) => {
    const stored = recordOf(floor_plan);
    // The defaults for show are taken apart from the rest because a spread copies only the top
    // level: a stored record with just one entry in show would otherwise push out the defaults of
    // the others.
    const { show: usual, ...others } = DEFAULT_FLOOR_VIEW_PREFS;
    // Later spreads win: defaults, then what is stored, then the change. With enabled true and
    // show.total false stored, switching guests on keeps both and fills the rest from the
    // defaults. A show inside change would be overwritten by the last line, so it has to come as
    // the second argument. The first change also stores the defaults of that moment, and later
    // defaults no longer reach those fields.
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

/**
 * The extra properties are spread last, so they could replace any of the others; the type lets
 * callers pass only a text and a condition.
 */
function floorSwitch(
  field: 'enabled' | 'fill_screen',
  title: string,
  more: Pick<Switch, 'text' | 'isShown'>,
): Switch {
  return {
    kind: 'switch',
    title,
    read: (settings) => planSettings(settings)[field],
    // The key is computed from the field, so the patch names this one field and changeFloor keeps
    // the rest.
    write: (value) => changeFloor({ [field]: value }),
    ...more,
  };
}

function shownOnTables(what: keyof FloorPlanSettings['show'], title: string): Switch {
  return {
    kind: 'switch',
    title,
    read: (settings) => planSettings(settings).show[what],
    // The change goes in as the second argument, with an empty first one, so that it ends up
    // inside show and not beside it.
    write: (isShown) => changeFloor({}, { [what]: isShown }),
  };
}

function minutes(field: 'duration_warn_min' | 'duration_alert_min', title: string): Typed {
  return {
    kind: 'number',
    title,
    text: 'FLOOR_PLAN.SETTINGS.DURATION_TITLE',
    isShown: hasPlans,
    // Turned into text because the field is typed into; write gets text back and makes the number
    // again.
    read: (settings) => `${planSettings(settings)[field]}`,
    write: (typed) => {
      // Number('') would be 0, so an empty field is made NaN outright. Text that is no number
      // gives NaN too, and NaN fails both comparisons below.
      const value = typed ? Math.round(Number(typed)) : NaN;
      // Accepts from one minute to a whole day of 1440. The limits apply after rounding: 0.5
      // becomes 1 and 1440.4 becomes 1440, which both pass, while 1440.5 becomes 1441 and gives
      // null.
      return value >= 1 && value <= 1440 ? changeFloor({ [field]: value }) : null;
    },
  };
}

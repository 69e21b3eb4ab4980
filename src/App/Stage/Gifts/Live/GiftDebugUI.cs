/*
 * Lists the gifts from the manager's develop master as buttons that spawn them through the
 * GiftManager. FillAsync builds the rows once at the start; OnUpdate then asks for the icon of
 * each row as it scrolls into view. A tap goes through SpawnOnceOrInLoop to a single spawn or to
 * LoopAsync, and both end in SpawnAsync, which initializes the manager if needed. _loopCts holds
 * the one loop that may run.
 */
using System.Globalization;

namespace Tesmira.Features;

/// <summary>For developers: spawns any gift, once or again and again, and clears the stage here and for all viewers.</summary>
public sealed class GiftDebugUI : Component
{
    private const float DefaultLoopInterval = 3;

    private readonly List<(MGift Gift, string Title, Button Button)> _buttons = [];

    [Authored]
    private readonly Button _clearButton;

    [Authored]
    private readonly Button _dummyButton;

    [Authored]
    private readonly ScrollView _scrollList;

    [Authored]
    private readonly InputField _filter;

    [Authored]
    private readonly Toggle _loopToggle;

    [Authored]
    private readonly InputField _loopIntervalField;

    [Inject]
    private readonly Container _container;

    [Inject]
    private readonly GiftManagerService _giftManagerService;

    [Inject]
    private readonly SarnetGiftSync _giftSync;

    /// <summary>
    /// Kept whole because SpawnAsync passes all of it to Init, not just the tapped gift.
    /// </summary>
    private List<MGift> _dummyMGiftList = [];
    private float _loopInterval = DefaultLoopInterval;
    private CancellationTokenSource? _loopCts;

    /// <summary>
    /// Must not be null from OnStart on, since FillAsync uses it at once.
    /// </summary>
    private GiftManager Manager => _giftManagerService.GiftManager!;

    protected override void OnStart()
    {
        _clearButton.Clicked.Subscribe(_ => ClearAsync().Forget()).AddTo(this);
        // Switching either way ends a running loop.
        _loopToggle.Changed.Subscribe(_ => CancellationTokenSourceHelper.SafeRelease(ref _loopCts)).AddTo(this);
        _loopIntervalField.Ended.Subscribe(ReadInterval).AddTo(this);
        // Matches the title, which is id and name, with regard to case: "12" finds gift 12 and
        // also 112. An empty text shows all rows.
        _filter.Changed.Subscribe(text => _buttons.ForEach(row => row.Button.Owner.Active = row.Title.Contains(text))).AddTo(this);
        FillAsync().Forget();
    }

    /// <summary>Icons load when their rows come into view.</summary>
    protected override void OnUpdate()
    {
        var view = _scrollList.Owner.Rect.OnScreen();
        // A row counts as visible when it overlaps the view at all: with a view from 0 to 800, a
        // row from 790 to 850 gets its icon.
        foreach (var (gift, _, button) in _buttons)
            if (
                button.Owner.Active
                && button.Owner.Rect.OnScreen() is var row
                && row.Max.Y >= view.Min.Y
                && row.Min.Y <= view.Max.Y
                && button.Owner.GetBelow<WebPicture>() is { Enabled: true } icon
            )
            {
                // An enabled picture marks a row whose icon has not been requested; without this
                // the next frame would request it again.
                icon.Enabled = false;
                icon.Show(gift.IconUrl);
            }
    }

    protected override void OnDestroy() => CancellationTokenSourceHelper.SafeRelease(ref _loopCts);

    /// <summary>Ignores a text that is not a number of seconds.</summary>
    private void ReadInterval(string text)
    {
        // Clearing the field restores 3 seconds. "0" and "0.5" are accepted, while "-1" or "abc"
        // leave the last interval in force.
        if (text == "")
            _loopInterval = DefaultLoopInterval;
        else if (float.TryParse(text, CultureInfo.InvariantCulture, out var seconds) && seconds >= 0)
            _loopInterval = seconds;
    }

    private async Task FillAsync()
    {
        _dummyMGiftList = MGiftUtil.CreateDummyMGiftList(await Manager.GetGiftMasterForDevelopAsync(Lifetime) ?? []);
        // Puts the last gift on top without changing the order of the list that goes to Init.
        foreach (var gift in Enumerable.Reverse(_dummyMGiftList))
        {
            var button = _container.Instantiate(_dummyButton, _dummyButton.Owner.Parent);
            var title = $"{gift.Id}:{gift.Name.Ja}";
            button.Owner.Name = $"Gift{gift.Id}";
            button.Owner.Active = true;
            button.Owner.GetBelow<TextGraphic>()!.Text = title;
            button.Clicked.Subscribe(_ => SpawnOnceOrInLoop(gift)).AddTo(this);
            _buttons.Add((gift, title, button));
        }
    }

    private void SpawnOnceOrInLoop(MGift gift)
    {
        // In loop mode a tap on another gift replaces the running loop; single spawns do not
        // affect each other and last at most as long as this component.
        if (_loopToggle.IsOn)
            LoopAsync(gift, CancellationTokenSourceHelper.Recreate(ref _loopCts)).Forget();
        else
            SpawnAsync(gift, Lifetime).Forget();
    }

    private async Task LoopAsync(MGift gift, CancellationToken cancel)
    {
        while (true)
        {
            await SpawnAsync(gift, cancel);
            await App.Frame.Delay(_loopInterval, cancel);
            // Gives up at least one frame per round, even with an interval of 0, so that the
            // endless loop cannot block the program.
            await App.Frame.Next(cancel);
        }
    }

    private Task SpawnAsync(MGift gift, CancellationToken cancel)
    {
        // Checked before every spawn, because ClearAsync may have run since the last one.
        if (!Manager.IsInitialized(gift))
            Manager.Init(_dummyMGiftList);
        return Manager.Spawn(GiftMotion.DebugGiftCreate(gift), waitOnlyLoadGift: false, cancel);
    }

    private async Task ClearAsync()
    {
        // Viewers are told only after the stage here has been cleared; if that fails or is
        // cancelled, no command goes out.
        await Manager.DeInit(isGiftInitializing: false, Lifetime);
        _giftSync.SendGiftDebugCommand(GiftDebugCommand.ExpireAllGift());
    }
}

/*
 * Fills a result board from a ResultItem and later counts up its prize. SetUpFishResult, or
 * SetUpCounting with its sounds, writes the labels, marks, rank and picture size, shows the
 * counter's starting number and stores the count as a delegate. PlaySequence then starts that
 * count and lets a touch finish it. Parts that a board lacks are null and are skipped, so the same
 * code serves large and small boards.
 */
namespace Tesmira.Fishing;

/// <summary>A board that shows a catch. Small boards leave out what they have no room for.</summary>
public sealed class FishResult : Component
{
    private const float TouchGraceSeconds = 0.3f;

    /// <summary>From this length on, a fish fills its place on the board.</summary>
    private const float FullCm = 300;
    private const float SmallestPicture = 0.45f;

    /// <summary>
    /// Holds the prefix and the actions of the latest setup until PlaySequence supplies the delay.
    /// While it is null, PlaySequence does nothing.
    /// </summary>
    private Func<float, Tween>? _count;
    private Vector2? _fullPicture;

    [Authored]
    private readonly Image _fishImage;

    [Authored]
    private readonly CounterUI _fishCoin;

    [Authored]
    private readonly TextGraphic? _fishNameText;

    [Authored]
    private readonly TextGraphic? _fishWeightText;

    [Authored]
    private readonly TextGraphic? _fishSizeText;

    /// <summary>One for each rarity, or one for all.</summary>
    [Authored]
    private readonly List<SceneObject>? _starRarity;

    [Authored]
    private readonly SceneObject? _newIcon;

    [Authored]
    private readonly SceneObject? _sizeNewRecordIcon;

    [Authored]
    private readonly SceneObject? _weightNewRecordIcon;

    [Authored]
    private readonly SceneObject? _medalNewRecordIcon;

    [Authored]
    private readonly SceneObject? _flavorFrame;

    [Authored]
    private readonly TextGraphic? _flavorText;

    [Authored]
    private readonly TextGraphic? _flavorTagText;

    [Authored]
    private readonly Image? _fishRankImage;

    [Authored]
    private readonly TextGraphic? _fishRankText;

    /// <summary>The ribbon's colours for a big fish and for a giant one.</summary>
    [Authored]
    private readonly List<Color> _fishRankColors = [Color.White, Color.White];

    [Authored]
    public SceneObject? Flare { get; private set; }

    public void SetUpFishResult(ResultItem item, float countingDuration, Action? playingAction, Action? completeAction)
    {
        // The picture isn't awaited, so the texts can be in place before it is.
        _fishImage.Replace(item.FishImage).Forget();
        Write(_fishNameText, GameLocalizer.GetString(item.NameLangKey));
        Write(_fishWeightText, $"{item.FishWeight}".Weight());
        // ShowSize also scales the picture, so a board without a size label keeps its picture as
        // it was authored.
        if (_fishSizeText != null)
            ShowSize(item.FishSize);
        // A single entry is shown for any rarity. With several, rarity 1 shows the first, rarity 2
        // the second, and a rarity beyond the list shows none.
        foreach (var (index, stars) in (_starRarity ?? []).Index())
            stars.Active = _starRarity!.Count == 1 || item.Rarity == index + 1;
        Show(_newIcon, item.IsNew);
        Show(_sizeNewRecordIcon, item.IsUpdateMyBestSize);
        Show(_weightNewRecordIcon, item.IsUpdateMyBestWeight);
        Show(_medalNewRecordIcon, item.IsUpdateBestGetCoinNum);
        Show(_flavorFrame, item.IsNew && item.FishDetail != "");
        Write(_flavorText, item.FishDetail);
        Write(_flavorTagText, GameLocalizer.GetString("picture_book_flavor_tag"));
        ShowRank(FishResultRankManager.GetFishRank(item.WeightRank, item.SizeRank));
        var tag = item.BattleMode.GetTextSpriteTag();
        _fishCoin.CountingDuration = countingDuration;
        _fishCoin.Value = item.EarnScoreNum;
        _fishCoin.Prepare(tag);
        _count = delay => _fishCoin.DoCount(tag, playingAction, delay).Then(() => completeAction?.Invoke());
    }

    /// <summary>The same for a board whose prize is heard counting up.</summary>
    public void SetUpCounting(ResultItem item, float seconds, SoundManager soundManager) =>
        SetUpFishResult(
            item,
            seconds,
            () =>
                soundManager.PlayManagementSE(
                    VodoSoundNames.SeResultCuntup01,
                    isEnvironment: false,
                    isLoop: false,
                    isReset: false,
                    canMultiplePlay: true
                ),
            () => soundManager.StopManagementSE(VodoSoundNames.SeResultCuntup01, isRemove: true)
        );

    /// <summary>Counts up the prize; a touch ends the count at once.</summary>
    public void PlaySequence(float delay)
    {
        if (_count?.Invoke(delay) is { } count)
            FinishOnTouch(count).Forget();
    }

    private static void Write(TextGraphic? label, string text) => label?.Text = text;

    private static void Show(SceneObject? mark, bool isShown) => mark?.Active = isShown;

    /// <summary>Small fish look smaller than large ones, though not by as much as they are.</summary>
    private void ShowSize(int cm)
    {
        Write(_fishSizeText, $"{cm}".Height());
        // Remembered on the first use only, because the next line overwrites the size. Measured
        // anew for each catch, the picture would shrink again and again on a reused board.
        _fullPicture ??= _fishImage.Owner.Rect.SizeDelta;
        // A fish of 300 cm gives 1, one of 30 cm about 0.63, and one of 3 cm would give about 0.40
        // but is held at 0.45. Longer fish stay at 1, so that they don't outgrow their place.
        _fishImage.Owner.Rect.SizeDelta = _fullPicture.Value * Math.Clamp(MathF.Pow(cm / FullCm, 0.2f), SmallestPicture, 1);
    }

    private void ShowRank(FishResultRankManager.FishRank rank)
    {
        // The rank's text belongs to the ribbon, so without the image it isn't written either.
        if (_fishRankImage == null)
            return;
        var key = FishResultRankManager.GetFishRankTextLangKey(rank);
        _fishRankImage.Owner.Active = key is not null;
        if (key is null)
            return;
        // Ranks with a text are numbered from 1, the colours from 0. A new rank with a text needs
        // a colour of its own in the list, or this index throws.
        _fishRankImage.Color = _fishRankColors[(int)rank - 1];
        Write(_fishRankText, GameLocalizer.GetString(key));
    }

    private async Task FinishOnTouch(Tween count)
    {
        // Keeps the touch that opened the board from ending the count at once. The time runs from
        // PlaySequence, so it includes the count's own delay.
        await App.Frame.Delay(TouchGraceSeconds, Lifetime);
        // The wait also ends when the count has run out by itself, so that it doesn't linger and
        // react to a later touch.
        await App.Frame.Until(() => !count.IsPlaying || InputUtility.IsStartTouchAction(), Lifetime);
        count.Complete();
    }
}

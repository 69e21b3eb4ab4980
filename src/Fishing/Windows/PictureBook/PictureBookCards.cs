/*
 * Draws the picture book's cards and the page of a single fish. The base card keeps the entry it
 * shows, fills in its texts at once and loads its picture in the background, while the subclasses
 * supply the name, badge rule, tap rule and sprite. Cards are reused for other entries, so Show
 * must set everything that depends on the entry. FishMarks is shared by the fish cards and the
 * fish page, so both show the same stars and catch badge for the same numbers.
 */
namespace Tesmira.Fishing;

/// <summary>The card of an area, a spot or a fish. Its picture is hidden until it has loaded.</summary>
public abstract class PictureBookCard<T> : Component
    where T : class
{
    [Authored]
    private readonly Image _picture;

    [Authored]
    private readonly SceneObject _newBadge;

    protected T? Entry { get; private set; }
    protected Image Picture => _picture;

    /// <summary>
    /// The entry is read when the tap comes, not when the subscription is made, so one subscription
    /// stays right after the card is reused. The caller's condition is tested before CanBeChosen.
    /// </summary>
    public Observable<T> Taps(Func<bool> when) => Owner.Require<GameButton>().Taps(when: () => when() && CanBeChosen(Entry!)).Select(_ => Entry!);

    public void Show(T entry, VodoResourceManager resources)
    {
        // The old name must be read before the card is renamed: comparing the two tells whether
        // the picture already belongs to this entry and need not be loaded again.
        var name = Owner.Name;
        Entry = entry;
        Owner.Active = true;
        Owner.Name = NameOf(entry);
        Fill(entry);
        UpdateNewBadge();
        // A spot's card is named after its position in the area only, so the spot of another area may have the same name.
        if (name != Owner.Name || this is PictureBookAreaLocationSelectButton)
            _picture.Replace(cancel => Load(entry, resources, cancel)).Forget();
    }

    /// <summary>
    /// Can be called on its own after a flag has changed, without refilling the card. A card that
    /// has no entry yet shows no badge.
    /// </summary>
    public void UpdateNewBadge() => _newBadge.Active = Entry is not null && IsNew(Entry);

    /// <summary>
    /// Must be the same for the same entry on every card, since PictureBookView finds the list card
    /// that matches a head card by this name.
    /// </summary>
    protected abstract string NameOf(T entry);

    protected abstract bool IsNew(T entry);

    protected virtual bool CanBeChosen(T entry) => true;

    protected abstract void Fill(T entry);

    protected abstract Task<Sprite?> Load(T entry, VodoResourceManager resources, CancellationToken cancel);
}

public sealed class PictureBookAreaSelectButton : PictureBookCard<PictureBookArea>
{
    [Authored]
    private readonly TextGraphic _cardName;

    [Authored]
    private readonly TextGraphic _completeText;

    [Authored]
    private readonly Image _gauge;

    protected override string NameOf(PictureBookArea area) => $"Area_{area.AreaId}";

    protected override bool IsNew(PictureBookArea area) => area.IsNew > 0;

    protected override void Fill(PictureBookArea area)
    {
        // Integer division rounds down, so 199 of 200 fish gives 99 and a full 100 needs every
        // fish. An area without fish counts as 0 instead of dividing by zero.
        var percent = area.TotalFishNum == 0 ? 0 : area.CatchFishNum * 100 / area.TotalFishNum;
        _cardName.Text = GameLocalizer.GetString(area.NameLangKey ?? "");
        _completeText.Text = $"{percent}%";
        _gauge.FillAmount = percent / 100f;
    }

    protected override Task<Sprite?> Load(PictureBookArea area, VodoResourceManager resources, CancellationToken cancel) =>
        resources.GetAreaSprite(area.AreaId, cancel);
}

public sealed class PictureBookAreaLocationSelectButton : PictureBookCard<LocationEntity>
{
    /// <summary>A longer press is meant for scrolling.</summary>
    private const double MaxPressSeconds = 0.5;

    [Authored]
    private readonly TextGraphic _cardName;

    [Authored]
    private readonly TextGraphic _completeText;

    [Authored]
    private readonly Image _gauge;

    /// <summary>
    /// Time at which the current press began, or null when there is none.
    /// </summary>
    private double? _pressedAt;

    protected override void OnCreate()
    {
        Owner.Watch(PointerAction.Press).Subscribe(_ => _pressedAt = App.Time.Now).AddTo(this);
        // A frame later, because the click comes with the release and still asks how long the press was.
        Owner.Watch(PointerAction.Release).DelayFrame(1).Subscribe(_ => _pressedAt = null).AddTo(this);
    }

    protected override string NameOf(LocationEntity spot) => $"Location_{spot.AreaLocationIndex}";

    protected override bool IsNew(LocationEntity spot) => spot.IsNew > 0;

    /// <summary>
    /// A comparison with null is false, so without a recorded press the negation lets the tap
    /// through. A press of 0.3 seconds passes and one of 0.5 or longer does not. Spots without fish
    /// cannot be opened at all.
    /// </summary>
    protected override bool CanBeChosen(LocationEntity spot) => spot.TotalFishNum > 0 && !(App.Time.Now - _pressedAt >= MaxPressSeconds);

    protected override void Fill(LocationEntity spot)
    {
        _cardName.Text = GameLocalizer.GetString(spot.NameLangKey ?? "");
        _completeText.Text = $"{spot.CatchFishNum}/{spot.TotalFishNum}";
        // The cast avoids integer division, which would give 0 until the spot is complete. The
        // lower bound of 1 makes an empty spot 0 / 1 instead of 0 / 0.
        _gauge.FillAmount = (float)spot.CatchFishNum / Math.Max(1, spot.TotalFishNum);
    }

    /// <summary>
    /// The index is raised by one for the sprite lookup, so the spot with index 0 asks for number
    /// 1.
    /// </summary>
    protected override Task<Sprite?> Load(LocationEntity spot, VodoResourceManager resources, CancellationToken cancel) =>
        resources.GetLocationSprite(spot.AreaId, spot.AreaLocationIndex + 1, cancel);
}

/// <summary>A fish that was never caught is a silhouette, and cannot be opened.</summary>
public sealed class PictureBookLocationFishButton : PictureBookCard<PictureBookFish>
{
    private static readonly Color Silhouette = new(0.04f, 0.1f, 0.25f, 0.45f);

    [Authored]
    private readonly FishMarks _marks;

    [Authored]
    private readonly SceneObject _questionMark;

    protected override string NameOf(PictureBookFish fish) => $"Fish_{fish.FishId}";

    protected override bool IsNew(PictureBookFish fish) => fish.IsNew > 0;

    protected override bool CanBeChosen(PictureBookFish fish) => fish.Fished > 0;

    protected override void Fill(PictureBookFish fish)
    {
        _marks.Show(fish.Rarity, fish.CaughtFishNum);
        _questionMark.Active = fish.Fished < 1;
        // White has to be set explicitly, because a reused card may still carry the silhouette
        // colour of the fish before.
        Picture.Color = fish.Fished > 0 ? Color.White : Silhouette;
    }

    protected override Task<Sprite?> Load(PictureBookFish fish, VodoResourceManager resources, CancellationToken cancel) =>
        resources.GetFishSprite(fish.FishId, cancel);
}

/// <summary>A fish's stars, and the badge for how often it was caught.</summary>
[Needs(typeof(FishCatchAchievementIconManager))]
public sealed class FishMarks : Component
{
    [Authored]
    private readonly List<SceneObject> _star = [];

    [Authored]
    private readonly Image _imageAchievementIcon;

    public void Show(int rarity, int catches)
    {
        // Indexes start at 0, so a rarity of 3 lights the stars 0, 1 and 2. A rarity above the
        // number of stars lights them all.
        foreach (var (index, star) in _star.Index())
            star.Active = index < rarity;
        _imageAchievementIcon.ShowOrHide(Owner.Require<FishCatchAchievementIconManager>().GetAchievementIcon(catches));
    }
}

/// <summary>The page of one fish, with the user's records.</summary>
public sealed class PictureBookFishModal : Component
{
    /// <summary>
    /// Caps only the displayed number; the badge is still chosen from the real count.
    /// </summary>
    private const int MaxShownCatches = 99999;

    [Authored]
    private readonly FishMarks _marks;

    [Authored]
    private readonly Image _fishImage;

    [Authored]
    private readonly TextGraphic _nameText;

    [Authored]
    private readonly TextGraphic _medalText;

    [Authored]
    private readonly TextGraphic _sizeText;

    [Authored]
    private readonly TextGraphic _weightText;

    [Authored]
    private readonly TextGraphic _dateText;

    [Authored]
    private readonly TextGraphic _fishNumText;

    [Authored]
    private readonly SceneObject _flavorTextRoot;

    [Authored]
    private readonly TextGraphic _flavorTextBody;

    [Authored]
    private readonly TextGraphic _flavorTextAuthor;

    /// <summary>
    /// Fills the whole page from the detail record. The texts are set at once, while the picture
    /// arrives later and is not waited for.
    /// </summary>
    public void Initialize(PictureBookFishDetail fish, VodoResourceManager resources)
    {
        _marks.Show(fish.Rarity, fish.FishNum);
        _fishImage.Replace(cancel => resources.GetFishSprite(fish.FishId, cancel)).Forget();
        _nameText.Text = GameLocalizer.GetString(fish.NameLangKey ?? "");
        _medalText.Text = $"{Defines.CoinTag}{fish.OddsMedal:N0}";
        // Fish without medal odds hide the label, so the "0" written above is not seen.
        _medalText.Owner.Active = fish.OddsMedal > 0;
        _sizeText.Text = $"{fish.MaxSize}".Height();
        _weightText.Text = $"{fish.MaxWeight}".Weight();
        _dateText.Text = fish.RegisteredDate + " (JST)";
        _fishNumText.Text = $"{Math.Min(fish.FishNum, MaxShownCatches):N0}";
        // The root is hidden as a whole, so a fish without flavor text shows no empty frame or
        // author.
        _flavorTextRoot.Active = !string.IsNullOrEmpty(fish.FlavorText);
        GameLocalizer.SetText(_flavorTextBody, fish.FlavorText);
        _flavorTextAuthor.Localize(fish.FlavorTextAuthor);
    }
}

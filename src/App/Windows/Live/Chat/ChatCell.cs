namespace Tesmira.Features;

/// <summary>
/// One line of the chat: a comment with its author's icon and name, or a short notice. Consecutive gifts of one person share a line. It names the
/// only kind, or shows pictures of the last few.
/// </summary>
public sealed class ChatCell : Component
{
    private const float FadeSeconds = 0.2f;
    private const int MaxGiftKinds = 5;

    /// <summary>So many have room with their counts where the line must not wrap.</summary>
    private const int MaxKindsInLowBand = 3;

    /// <summary>How long somebody's coming or going is news.</summary>
    private const float NewsSeconds = 6;

    [Authored]
    private readonly CanvasGroup _group;

    [Authored]
    private readonly LabelElement _words;

    [Authored]
    private readonly LabelElement? _userName;

    [Authored]
    private readonly Element? _icon;

    [Authored]
    private readonly ChatCellGift? _gift;

    private readonly List<ChatCellGift> _gifts = [];

    public ChatReceiveData Data { get; private set; } = new();

    /// <summary>When its latest message came.</summary>
    public double AddedAt { get; set; }

    /// <summary>How much room it takes in the list.</summary>
    public float Height => Line.IsDisplayed ? Line.Place.Height : 0;

    /// <summary>Its lower edge, from the start of the list.</summary>
    public float Bottom => Line.Place.Max.Y;

    /// <summary>Its upper edge, from the start of the list.</summary>
    public float Top => Bottom - Height;

    /// <summary>Whether somebody has written it. All others are notices.</summary>
    public bool IsComment => _userName != null;

    /// <summary>Whether it is a comment that is longer than what is shown of it.</summary>
    public bool IsCut => IsComment && _words.IsCut;

    /// <summary>Whether it is in or near the visible part of the list. Otherwise it isn't drawn.</summary>
    public bool IsDrawn
    {
        get;
        set
        {
            if (value == field)
                return;
            field = value;
            _group.KillTweens();
            // What the upper edge cuts goes at once, or half a line would show for a moment.
            if (!value && !IsLeftBehind)
                _group.Alpha = 0;
            else
                _group.FadeTo(value ? 1 : 0, FadeSeconds);
        }
    }

    /// <summary>Whether it is old, or belongs to a place that the user has left. Then it doesn't show, and what is behind it takes the touches.</summary>
    public bool IsLeftBehind
    {
        get => !_group.TakesTouches;
        set => _group.TakesTouches = !value;
    }

    private Element Line => Owner.Require<Element>();

    public void Show(ChatReceiveData data)
    {
        Data = data;
        _words.Text = data switch
        {
            { CommentOperation.OperatorMessage: { Length: > 0 } message } => message,
            { GiftDetail.IsAvailable: true } => $"{data.Nickname} {data.GiftDetail.Comment}",
            _ => data.Content,
        };
        if (_userName != null)
            _userName.Text = data.Nickname;
        Line.SetClass("Streamer", data.ContentType == ChatContentType.Streamer);
        Line.SetClass("Gift", data.ContentType is ChatContentType.Gift or ChatContentType.AvatarGift);
        Line.SetClass("Costly", data.GiftDetail.IsCostly);
        Line.SetClass("Moderator", data.ShowModeratorIcon);
        Line.SetClass("Beginner", data.IsBeginnerMissionInProgress);
        Line.SetClass("Hidden", data.Hidden);
    }

    /// <summary>Marks it as what everybody must read now. The game shows who says it.</summary>
    public void SetIsSpeech(bool isSpeech) => Line.SetClass("Speech", isSpeech);

    /// <summary>Shows all of a long text.</summary>
    public void SetIsOpened(bool isOpened) => Line.SetClass("Opened", isOpened);

    /// <summary>A gift's line is large and bright at first, and then as quiet as a comment.</summary>
    public void SetIsPast(bool isPast) => Line.SetClass("Past", isPast);

    /// <summary>Takes it out of the list for a while.</summary>
    public void SetIsSkipped(bool isSkipped) => Line.SetClass("Skipped", isSkipped);

    public void AddGift(ChatGiftDetail gift, NetworkImageCacheService pictures)
    {
        var kind = _gifts.Find(shown => shown.GiftId == gift.Id);
        if (kind is null)
        {
            if (_gifts.Count == MaxGiftKinds)
            {
                _gifts[0].Owner.DestroyNow();
                _gifts.RemoveAt(0);
            }
            kind = _gift!.Copy(_words.Owner.Parent);
            _gifts.Add(kind);
        }
        else if (_gifts.IndexOf(kind) < _gifts.Count - MaxKindsInLowBand)
        {
            // What comes again must be seen there, too.
            _gifts.Remove(kind);
            _gifts.Add(kind);
            kind.Owner.SiblingIndex = kind.Owner.Parent!.Children.Count;
        }
        for (var i = 0; i < _gifts.Count; i++)
            _gifts[i].Owner.Require<Element>().SetClass("Older", i < _gifts.Count - MaxKindsInLowBand);
        if (_gifts.Count > 1)
        {
            _words.Text = Data.Nickname;
            Line.SetClass("Various", true);
        }
        kind.Add(gift, pictures);
    }

    /// <summary>Old notices aren't shown during a game, which they would only cover.</summary>
    public async Task GrowOldAsync()
    {
        await App.Frame.Delay(NewsSeconds, Lifetime);
        Line.SetClass("Old", true);
    }

    /// <summary>Authors without an icon keep the template's.</summary>
    public async Task ShowIconAsync(NetworkImageCacheService pictures)
    {
        if (_icon != null && Data.IconUrl != "" && await pictures.GetCacheAsync(Data.IconUrl, Lifetime) is { } picture)
            _icon.Style.BackgroundImage = picture;
    }

    /// <summary>Who comes late to a live gets many lines at once, most of which are never drawn.</summary>
    protected override void OnCreate() => _group.Alpha = 0;
}

using System.Globalization;
using System.Text;

namespace Tesmira.Features;

/// <summary>How several names are laid out as one text.</summary>
public class NameLayout
{
    /// <summary>How many names it shows. Of several layouts, the one for the number on stage is used.</summary>
    [Authored]
    public int GuestNum { get; set; } = 1;

    /// <summary>Names on a line; 0 for all.</summary>
    [Authored]
    public int LineLimit { get; set; }

    [Authored]
    public int LimitNameLength { get; set; } = 12;

    [Authored]
    public int BlankSpaceNum { get; set; } = 1;

    /// <summary>Indents each name further than the one before.</summary>
    [Authored]
    public bool UseOfHeadBlank { get; set; }

    public string Compose(IReadOnlyList<string> names)
    {
        var text = new StringBuilder();
        foreach (var (i, name) in names.Take(GuestNum).Index())
        {
            if (i > 0)
                text.Append(LineLimit != 0 && i % LineLimit == 0 ? "\n" : new string(' ', BlankSpaceNum));
            var characters = new StringInfo(name);
            text.Append(' ', UseOfHeadBlank ? i * BlankSpaceNum : 0)
                .Append(characters.LengthInTextElements > LimitNameLength ? characters.SubstringByTextElements(0, LimitNameLength) : name);
        }
        return text.ToString();
    }
}

/// <summary>Shows the names of the owner and the guests, and follows them as they come and go.</summary>
public abstract class NamePlateGift : GiftBehaviour
{
    [Inject]
    private readonly LiveService _liveService;

    protected override bool SetUp()
    {
        _liveService
            .CollabUsersChanged.Prepend(_liveService.CollabUsers)
            .Subscribe(guests =>
            {
                if (_liveService.OnAirMedia is { } media)
                    Show([media.OwnerStreamer.Nickname, .. guests.Select(static guest => guest.Nickname)]);
            })
            .AddTo(this);
        return true;
    }

    protected abstract void Show(IReadOnlyList<string> names);
}

/// <summary>The frame of an instant photo with the names of everybody on stage. Every device composes the text itself.</summary>
public sealed class ChekiGift : NamePlateGift
{
    [Authored]
    private readonly List<CollabSetting> _collabSettings = [];

    protected override void Show(IReadOnlyList<string> names)
    {
        foreach (var setting in _collabSettings)
        {
            setting.Text.Owner.Active = _collabSettings.Count < 2 || setting.GuestNum == names.Count;
            setting.Text.Text = setting.Compose(names);
        }
    }

    public sealed class CollabSetting : NameLayout
    {
        [Authored]
        public TextGraphic Text { get; set; }
    }
}

namespace Tesmira.Desktop;

/// <summary>A large tile for one of the main features, with a photo of the user's own avatar.</summary>
internal sealed class FrontPageCard : Component
{
    [Authored]
    private readonly OwnPhoto _avatar;

    [Authored]
    private readonly SceneObject _badge;

    [Authored]
    private readonly Image _icon;

    /// <summary>Shown in place of the avatar while there is no photo of it.</summary>
    [Authored]
    private readonly Image _largeIcon;

    [Authored]
    private readonly TextGraphic _label;

    private FrontPageEntry? _entry;

    /// <summary>The name of the entry that it opens.</summary>
    [Authored]
    public string Entry { get; private set; } = "";

    public void Open() => _entry?.Open();

    public void Show(FrontPageEntry entry)
    {
        _entry = entry;
        _icon.Sprite = _largeIcon.Sprite = entry.LoadIcon();
        _label.Text = Localizer.GetString(entry.Label);
        ShowPhoto();
    }

    public void ShowPhoto()
    {
        _avatar.Refresh();
        _badge.Active = _avatar.Owner.Active;
        _largeIcon.Owner.Active = !_avatar.Owner.Active;
    }
}

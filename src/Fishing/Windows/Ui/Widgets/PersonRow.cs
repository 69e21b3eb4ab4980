namespace Tesmira.Fishing;

/// <summary>A row about a user: their face and name. If the face does not load, the placeholder behind it stays visible.</summary>
public class PersonRow : Component
{
    [Authored]
    private readonly Image _faceIcon;

    [Authored]
    private readonly TextGraphic? _textTargetName;

    private (string?, string?)? _shown;

    /// <summary>Fades the person in, unless the row already shows them.</summary>
    public void ShowPerson(string? name, string? iconUrl, DownloadImageManager images)
    {
        if (_shown == (name, iconUrl))
            return;
        _shown = (name, iconUrl);
        if (_textTargetName != null)
            _textTargetName.Text = name ?? "";
        var group = Owner.GetOrAdd<CanvasGroup>();
        group.KillTweens();
        group.Alpha = 0;
        group.FadeTo(1, 0.3f);
        LoadFace(iconUrl, images).Forget();
    }

    private async Task LoadFace(string? iconUrl, DownloadImageManager images)
    {
        var token = _faceIcon.AcquireExclusiveToken();
        _faceIcon.KillTweens();
        _faceIcon.Sprite = null;
        _faceIcon.Alpha = 0;
        if (await images.AttachSprite(_faceIcon, iconUrl, token) && !token.IsCancellationRequested)
            _faceIcon.FadeTo(1, 0.5f);
    }
}

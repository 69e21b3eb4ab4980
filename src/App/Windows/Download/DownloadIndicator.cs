namespace Tesmira.Features;

/// <summary>Shows that something is being downloaded, and why it fails: a full or read-only disk, or the network.</summary>
public sealed class DownloadIndicator : Component
{
    /// <summary>It stays visible for this long after a download, so that it does not flicker between two.</summary>
    private const float HideDelaySeconds = 0.3f;

    [Authored]
    private readonly SceneObject _downloadingImage;

    [Authored]
    private readonly SceneObject _notice;

    [Authored]
    private readonly TextGraphic _noticeText;

    private float _idleSeconds = HideDelaySeconds;

    protected override void OnUpdate()
    {
        var state = MyResources.Waits.State.CurrentValue;
        _idleSeconds = state == AssetWait.None ? _idleSeconds + App.Time.UnscaledDelta : 0;
        Show(_downloadingImage, _idleSeconds < HideDelaySeconds && !IsWaitShownElsewhere());
        if (Show(_notice, state == AssetWait.Failing) && _notice.Active)
            _noticeText.Text = StorageCheck.ErrorMessageFor(AppHost.Current.DataFolder) ?? Localizer.GetString(Label.ServerErrorNetworkError);
    }

    /// <summary>One indicator is enough.</summary>
    private bool IsWaitShownElsewhere()
    {
        foreach (var other in App.Scene.GetAll<IShowsWait>())
            if (!other.Owner.IsBelow(Owner))
                return true;
        return false;
    }

    /// <summary>Returns whether this has changed anything.</summary>
    private static bool Show(SceneObject part, bool isShown)
    {
        if (part.Active == isShown)
            return false;
        part.Active = isShown;
        return true;
    }
}

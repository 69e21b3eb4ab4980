namespace Tesmira.Features;

/// <summary>Loads the animations of the emotes that one remote user sends. An emote that arrives twice plays only once.</summary>
public sealed class RemoteAvatarEmoteResolver(AvatarEmoteLoader avatarEmoteLoader)
{
    private readonly Subject<PlayAvatarEmoteParameter> _onPlayAvatarEmote = new();
    private readonly AssetBundleMemoryUnLoader _unLoader = new();
    private int _gesturePlayVersion;
    private int _wholePlayVersion;

    /// <summary>Emits each received emote once it has loaded.</summary>
    public Observable<PlayAvatarEmoteParameter> OnPlayAvatarEmote => _onPlayAvatarEmote;

    public async Task PlayGestureEmoteAsync(AvatarEmoteData emoteData, CancellationToken cancellationToken)
    {
        if (
            IsNew(emoteData, ref _gesturePlayVersion)
            && await avatarEmoteLoader.CreatAvatarEmoteAsync(0, emoteData.Id, cancellationToken) is { } emote
        )
            await PlayAsync(emote, cancellationToken);
    }

    public async Task PlayWholeEmoteAsync(AvatarEmoteData emoteData, CancellationToken cancellationToken)
    {
        if (IsNew(emoteData, ref _wholePlayVersion))
            await PlayAsync(new AvatarEmote(emoteData.Id), cancellationToken);
    }

    /// <summary>Forgets what was played, and lets go of its animations.</summary>
    public void Clear()
    {
        _gesturePlayVersion = 0;
        _wholePlayVersion = 0;
        _unLoader.UnloadAll();
    }

    private static bool IsNew(AvatarEmoteData emoteData, ref int lastVersion) =>
        Interlocked.Exchange(ref lastVersion, emoteData.PlayVersion) != emoteData.PlayVersion;

    private async Task PlayAsync(AvatarEmote emote, CancellationToken cancellationToken)
    {
        var container = await avatarEmoteLoader.CreateAvatarEmoteContainerAsync(emote, _unLoader, cancellationToken);
        cancellationToken.ThrowIfCancellationRequested();
        _onPlayAvatarEmote.OnNext(new PlayAvatarEmoteParameter(container));
    }
}

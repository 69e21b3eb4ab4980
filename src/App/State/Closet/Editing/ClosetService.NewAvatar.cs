namespace Tesmira.Features;

// Saves a new avatar as one of the looks, without losing an avatar that the user has made.
public sealed partial class ClosetService
{
    /// <summary>
    /// The index under which a new avatar may be saved: that of the first look that the user hasn't changed, else that of an
    /// additional one. Null if the user has changed each and there is no room for another.
    /// </summary>
    /// <param name="readyMade">The looks that everybody can choose again.</param>
    public int? FindLookForNewAvatar(IEnumerable<UserAvatar> readyMade)
    {
        if (AvatarPartsContainers is not { } looks)
            return SelectedId;
        var readyMadeContents = readyMade.Select(ContentOfReadyMade).ToHashSet();
        var offered = looks.Take(UserAvatarService.AvatarLookMaxForCloset);
        var untouched = offered.FirstOrDefault(look => readyMadeContents.Contains(ContentOf(look)));
        return untouched?.Id ?? (looks.Count < UserAvatarService.AvatarLookMaxForCloset ? looks.Count : null);
    }

    /// <summary>The index of the ready-made look that the user has saved; null if they have made one of their own.</summary>
    public int? FindSavedLookIn(IEnumerable<UserAvatar> readyMade)
    {
        if (AvatarPartsContainers?.ElementAtOrDefault(SelectedId) is not { } worn)
            return 0;
        var saved = ContentOf(worn);
        foreach (var (index, look) in readyMade.Index())
            if (ContentOfReadyMade(look) == saved)
                return index;
        return null;
    }

    /// <summary>
    /// Saves what is on screen as this look, which may be an additional one, and wears it. After a failure, everything is as before.
    /// </summary>
    public async Task<UserAvatar?> SaveAsLook(int id, CancellationToken cancellationToken)
    {
        var before = SelectedId;
        var looks = AvatarPartsContainers;
        var wornId = _userAvatarService.CurrentSelectId;
        UserAvatar? saved = null;
        if (looks is not null && id == looks.Count)
            AvatarPartsContainers = [.. looks, NewLook(id, looks[before])];
        SelectedId = id;
        try
        {
            saved = await SaveKeepingEdits(cancellationToken);
            if (saved is not null && looks is not null && _signUpService.IsSignUp)
                _signUpService.FormerLooks ??= (looks, wornId);
            return saved;
        }
        finally
        {
            if (saved is null)
            {
                AvatarPartsContainers = looks;
                SelectedId = before;
            }
        }
    }

    /// <summary>Restores the looks that the user had before, even if the new avatar was already saved.</summary>
    public void GiveUpNewAvatar()
    {
        if (_signUpService.FormerLooks is var (looks, wornId))
        {
            AvatarPartsContainers = looks;
            SelectedId = wornId;
        }
        Cancel();
    }

    private string ContentOfReadyMade(UserAvatar look) => ContentOf(UserAvatarService.ContainerFromUserAvatarPartsSets(Master, look));

    /// <summary>A look that was chosen and saved as it was equals the ready-made one, although saving has added the emotes.</summary>
    private string ContentOf(AvatarPartsContainer look) => UserAvatarService.ContentOf(WithEmotes(WithFullColors(look)).ToUserAvatar());

    /// <summary>A colour that was loaded may have only its id, while the same one has all its tones after a tap on it.</summary>
    private static AvatarPartsContainer WithFullColors(AvatarPartsContainer look) =>
        look with
        {
            SelectedTextures =
            [
                .. look.SelectedTextures.Select(worn =>
                    string.IsNullOrEmpty(worn.Texture.HexColor1)
                    && look.SelectedPartsSets.FirstOrDefault(set => set.Id == worn.PartsSetId) is { } item
                        ? worn with
                        {
                            Texture = ColorOf(item, worn.Texture.TextureName),
                        }
                        : worn
                ),
            ],
        };
}

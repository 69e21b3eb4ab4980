namespace Tesmira.Features;

/// <summary>Loads the list of gifts that can appear.</summary>
public sealed class GiftMasterFlow(MediaRepository mediaRepository, ErrorHandler errorHandler, Preference preference)
{
    private const int MaxTries = 6;

    /// <summary>A live repeats the request until it has its list, but the user is told of a refusal only once.</summary>
    private bool _wasRefused;

    /// <summary>Null if the list cannot be loaded now.</summary>
    public Task<List<MGift>?> GetGiftMasterAsync(int mediaId, CancellationToken cancel) =>
        LoadAsync(() => mediaRepository.MasterGiftAsync(mediaId, cancel), cancel);

    /// <inheritdoc cref="GetGiftMasterAsync"/>
    public Task<List<MGift>?> GetGiftMasterForDevelopAsync(CancellationToken cancel) =>
        LoadAsync(() => mediaRepository.MasterGiftAllForDevelopAsync(cancel), cancel);

    /// <summary>The gacha's gift and those of the server, sorted by id. Of two with the same id only the first is kept.</summary>
    public List<MGift> CreateGiftMasterList(IEnumerable<MasterGift>? masterGiftList)
    {
        var fillsRoom = preference.GetBool(PreferenceKey.DebugForceTowerMaxFifty);
        var gifts = (masterGiftList ?? []).Select(gift => new MGift(
            gift.GiftId,
            new(gift.Name),
            gift.ConsumptionType,
            gift.MobileType,
            gift.MobileExpireSecond,
            fillsRoom && gift.MobileType == MobileGiftType.BackGroupStand ? GiftGroupStandUtil.MaxInRoom : gift.MobileMaxExists,
            gift.MobileQueueLength,
            gift.IconUrl
        ));
        return [.. MGiftUtil.GachaEffectMGiftList().Concat(gifts).DistinctBy(gift => gift.Id).OrderBy(gift => gift.Id)];
    }

    /// <summary>Goes on at once after any error of the server, because the gacha's gift waits for this list.</summary>
    private async Task<List<MGift>?> LoadAsync(Func<Task<APIResponse<List<MasterGift>>>> request, CancellationToken cancel)
    {
        var response = await request();
        for (var tries = 1; !response.Ok && !response.Error.IsServerError && tries < MaxTries; tries++)
        {
            await NetworkUtil.PauseAsync(cancel);
            response = await request();
        }
        var isRefused = !response.Ok && response.Error.IsServerError;
        if (isRefused && !_wasRefused)
            errorHandler.ThrowError(response.Error);
        _wasRefused = isRefused;
        return response.Ok ? CreateGiftMasterList(response.Result) : null;
    }
}

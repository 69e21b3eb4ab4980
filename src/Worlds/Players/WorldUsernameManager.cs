namespace Tesmira.Worlds;

/// <summary>The names of the users in a world.</summary>
public sealed class WorldUsernameManager(IWorldLiveService liveService, StreamerRepository streamerRepository, ErrorHandler errorHandler)
{
    private const int MaxLength = 8;

    /// <summary>Empty when there is no such user.</summary>
    public async Task<string> GetUsernameAsync(string pumloId, CancellationToken token)
    {
        token.ThrowIfCancellationRequested();
        if (pumloId == liveService.MediaOwnerPumloId.CurrentValue && liveService.OnAirMedia is { } media)
            return media.OwnerStreamer.Nickname;
        if (liveService.CollabUsers.FirstOrDefault(guest => guest.PumloId == pumloId) is { } found)
            return found.Nickname;
        return await FetchNicknameAsync(pumloId, token) ?? "";
    }

    /// <summary>Returns null if there is no such user. Retries after network errors, or the avatar would stay without a name.</summary>
    public async Task<string?> FetchNicknameAsync(string pumloId, CancellationToken token)
    {
        var response = await NetworkUtil.SilentRetryAsync(end => streamerRepository.FetchUserAsync(pumloId, end), errorHandler, token);
        return response.Ok ? response.Result.Streamer.Nickname : null;
    }

    public async Task SetUsernameAsync(string pumloId, TextGraphic text, CancellationToken token)
    {
        text.Text = "";
        var name = await GetUsernameAsync(pumloId, token);
        text.Text = name.Shorten(MaxLength, "...");
    }
}

using System.Net;
using System.Net.Http;
using System.Net.WebSockets;
using System.Runtime.CompilerServices;
using System.Text.Json;
using System.Text.Json.Nodes;
using Google.Protobuf;

namespace Tesmira.Desktop;

/// <summary>The signed-in user, as the host shows them.</summary>
/// <param name="HasDrawn">Whether they know from a gacha that its prizes come in several colours.</param>
internal sealed record UserProfile(string Name, string IconUrl, int Coin, CoinSale? Sale = null, bool HasDrawn = false);

/// <param name="Status">0 for none, 1 for a campaign, 2 for a first-time sale that ends at <paramref name="EndTime"/>.</param>
/// <param name="Tickets">How many gacha tickets come with a pack of coins.</param>
internal sealed record CoinSale(int Status, long EndTime, int Tickets);

internal sealed partial class HostApp
{
    /// <summary>A status that takes longer is out of date. The next poll follows.</summary>
    public const float StatusTimeoutSeconds = 5;

    private const float SecondsBetweenTries = 2;
    private const float SecondsBetweenRefreshes = 5;
    private const float SecondsBetweenPolls = 1;

    /// <summary>How long the servers may take to open a socket, or to show that they are still there.</summary>
    private static readonly TimeSpan SocketTimeout = TimeSpan.FromSeconds(10);
    private readonly ReactiveProperty<string?> _signInError = new();
    private readonly ReactiveProperty<UserProfile?> _profile = new();
    private ServerSession? _session;
    private ServerLink? _link;
    private int _refreshes;
    private bool _isNewcomer;

    /// <summary>What keeps the host from signing the user in, in words for the user; null when nothing does.</summary>
    public ReadOnlyReactiveProperty<string?> SignInError => _signInError;

    /// <summary>Null until the user is signed in.</summary>
    public ReadOnlyReactiveProperty<UserProfile?> Profile => _profile;

    /// <summary>Empty until the user is signed in.</summary>
    public string PumloId => _session?.PumloId ?? "";

    /// <summary>Where the servers are, with a slash at the end.</summary>
    public string Address => _session?.Address ?? "";

    /// <summary>The servers behind the host, once they have answered. While they are gone, calls throw an <see cref="HttpRequestException"/>.</summary>
    public ServerLink Servers => _link ?? throw new InvalidOperationException("The local servers do not answer yet.");

    /// <summary>Whether this is the signed-in user.</summary>
    public bool IsUser(string pumloId) => pumloId == _session?.PumloId;

    /// <summary>Calls the gateway as the signed-in user, and returns the response. Throws if it can't be reached or refuses.</summary>
    public Task<byte[]> CallAsUserAsync(string path, object body, CancellationToken cancel) => Servers.CallAsync(_session!, path, body, cancel);

    /// <summary>Calls the gateway as the signed-in user, and returns the payload of its JSON response.</summary>
    public async Task<T> CallAsUserAsync<T>(string path, object body, CancellationToken cancel)
        where T : class
    {
        var response = await CallAsUserAsync(path, body, cancel);
        return ServerLink.Read(() =>
            JsonNode.Parse(response)?["payload"].Deserialize<T>(JsonSerializerOptions.Web) ?? throw new JsonException("It has no payload.")
        );
    }

    /// <summary>
    /// Places an order that has a request id, and counts once. If its response is lost, asks again under the same id until the servers tell what has
    /// become of it: a user who doesn't know would order again. Throws if they refuse.
    /// </summary>
    public static async Task<T> OrderAsync<T>(Func<Task<T>> place, CancellationToken cancel)
    {
        using var saving = App.UnsavedWork.HoldSaving();
        for (var attempt = 1; ; attempt++)
            try
            {
                return await place();
            }
            catch (HttpRequestException error) when (error.StatusCode is null or HttpStatusCode.InternalServerError)
            {
                App.Log.Info($"An order got no response: {error.Message}");
                // At once the first time. Then the servers may be down.
                if (attempt > 1)
                    await App.Frame.Delay(SecondsBetweenTries, cancel);
            }
    }

    /// <summary>Like CallAsUserAsync, but returns a failure instead of throwing it; its message is for the user.</summary>
    public async Task<APIResponse<T>> TryCallAsUserAsync<T>(string path, object body, Func<byte[], T> parse, CancellationToken cancel)
    {
        try
        {
            var response = await CallAsUserAsync(path, body, cancel);
            return new(ServerLink.Read(() => parse(response)));
        }
        catch (HttpRequestException error)
        {
            var status = (int?)error.StatusCode ?? 0;
            return new(
                new PumloError
                {
                    Type = status == 0 ? ErrorType.Client : ErrorType.Server,
                    HttpStatusCode = status,
                    Message = ReasonOf(error),
                    DebugLog = error.Message,
                }
            );
        }
    }

    /// <summary>
    /// Fetches the status of a live or talk once a second. Null means that the servers know none with the user in it. While they don't answer, nothing
    /// comes.
    /// </summary>
    public async IAsyncEnumerable<T?> PollStatusAsync<T>(
        string path,
        object body,
        MessageParser<T> parser,
        [EnumeratorCancellation] CancellationToken cancel
    )
        where T : class, IMessage<T>
    {
        while (true)
        {
            var response = await Timeouts.AskAsync(wait => TryCallAsUserAsync(path, body, parser.ParseFrom, wait), StatusTimeoutSeconds, cancel);
            cancel.ThrowIfCancellationRequested();
            if (response.Ok || response.Error.HttpStatusCode == (int)HttpStatusCode.BadRequest)
                yield return response.Result;
            else
                App.Log.Info($"{path} gives no status now: {response.Error.DebugLog}");
            await App.Frame.Delay(SecondsBetweenPolls, cancel, Clock.Real);
        }
    }

    /// <summary>Opens a WebSocket to the servers as the signed-in user; from any thread. Throws if they refuse or can't be reached in time.</summary>
    public async Task<WebSocket> OpenSocketAsUserAsync(string path, CancellationToken cancel)
    {
        var session = _session!;
        var socket = new ClientWebSocket();
        socket.Options.SetRequestHeader("Authorization", "Bearer " + session.SessionToken);
        socket.Options.Proxy = null;
        socket.Options.KeepAliveInterval = SocketTimeout / 2;
        socket.Options.KeepAliveTimeout = SocketTimeout / 2;
        using var limit = CancellationTokenSource.CreateLinkedTokenSource(cancel);
        limit.CancelAfter(SocketTimeout);
        await socket.ConnectAsync(new UriBuilder(session.Address + path) { Scheme = "ws" }.Uri, limit.Token);
        return socket;
    }

    /// <summary>Makes the screens write what they show of the user again, for example in another language.</summary>
    public void RepeatProfile() => _profile.ForceNotify();

    /// <summary>Fetches name, icon and coins again, and tells the view. If the servers don't answer, keeps the old values and retries.</summary>
    public async Task RefreshProfileAsync()
    {
        var refresh = ++_refreshes;
        if (!await TryRefreshProfileAsync(refresh))
            RefreshProfileLaterAsync(refresh).Forget();
    }

    private async Task RefreshProfileLaterAsync(int refresh)
    {
        do await App.Frame.Delay(SecondsBetweenRefreshes, _end.Token, Clock.Real);
        while (refresh == _refreshes && !await TryRefreshProfileAsync(refresh));
    }

    private async Task<bool> TryRefreshProfileAsync(int refresh)
    {
        try
        {
            var profile = await Servers.GetAsync<UserProfile>($"users/{PumloId}", _end.Token);
            if (refresh == _refreshes)
                _profile.Value = profile;
            return true;
        }
        catch (HttpRequestException)
        {
            return false;
        }
        finally
        {
            SendStateUpdated();
        }
    }

    /// <summary>Signs in and opens the view. Signs in again when the servers restart: they have a new address then, and know no old token.</summary>
    private async Task StaySignedInAsync(CancellationToken cancel)
    {
        var isFirst = true;
        while (true)
        {
            await SignInAsync(cancel);
            await App.Frame.Until(() => RawNativeMessageReceiver.Instance != null, cancel);
            if (isFirst && _isNewcomer)
                Launch("SignUp", new { IsNewcomer = true });
            else if (isFirst)
                Launch("");
            else
                SendStateUpdated();
            isFirst = false;
            await _link!.WaitForEndAsync(cancel);
        }
    }

    /// <summary>Retries until it works. The reason for a failure is in <see cref="SignInError"/>, and is logged once.</summary>
    private async Task SignInAsync(CancellationToken cancel)
    {
        while (true)
        {
            var trouble = StorageCheck.ErrorMessageFor(Options.UserFolder) ?? await TrySignInAsync(cancel);
            if (trouble is not null && trouble != _signInError.Value)
                App.Log.Warning(trouble);
            _signInError.Value = trouble;
            if (trouble is null)
                return;
            await App.Frame.Delay(SecondsBetweenTries, cancel, Clock.Real);
        }
    }

    /// <summary>Returns the error message for the user, or null on success.</summary>
    private async Task<string?> TrySignInAsync(CancellationToken cancel)
    {
        try
        {
            (var link, var session, var profile, _isNewcomer) = await ConnectAndSignInAsync(cancel);
            if (_session is not null)
                App.Bundles.FollowServer(new Uri(_session.Address), new Uri(session.Address));
            _link?.Dispose();
            _link = link;
            _session = session;
            _profile.Value = profile;
            foreach (var file in session.SetAside)
                ShowNotice(Localizer.GetString(Label.HostSetAside), file);
            return null;
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            return $"{Localizer.GetString(Label.HostNoServers)}\n{error.Message}";
        }
    }

    /// <summary>Runs off the main thread, which is busy with the first frame meanwhile.</summary>
    private async Task<(ServerLink, ServerSession, UserProfile, bool IsNewcomer)> ConnectAndSignInAsync(CancellationToken cancel)
    {
        var coins = _session is null ? Options.Coins : null;
        var link = await ServerLink.OpenAsync(Options.DataFolder, Options.StartsServers, cancel).ConfigureAwait(false);
        try
        {
            var session = await link.SignInAsync(Options, coins, cancel).ConfigureAwait(false);
            var profile = await link.GetAsync<UserProfile>($"users/{session.PumloId}", cancel).ConfigureAwait(false);
            var isNewcomer =
                Options.RequiresSignUp && !await link.GetAsync<bool>($"users/{session.PumloId}/has-signed-up", cancel).ConfigureAwait(false);
            foreach (var command in Options.ServerCommands)
                await link.SendCommandAsync(command).ConfigureAwait(false);
            return (link, session, profile, isNewcomer);
        }
        catch
        {
            link.Dispose();
            throw;
        }
    }
}

/*
 * Starts real servers inside the test process, on a temporary folder that is deleted at the end.
 * StartAsync writes a minimal content folder, lets the test add to it and then calls RestartAsync,
 * which also does the first start. The folder outlives a restart, while the servers, their
 * services and Http are replaced. Tests act as the program that runs the servers through
 * HostRequest and SendCommandAsync, and as a user through the client from SignInAsync.
 */
using System.Net.Http.Headers;
using System.Net.Http.Json;
using System.Text.Json.Nodes;
using Google.Protobuf;
using Google.Protobuf.WellKnownTypes;

namespace Tesmira.LocalServers;

/// <summary>Real servers on a folder of their own, with a small catalogue: item 1 is free, item 2 must be bought.</summary>
internal sealed class RunningServers : IAsyncDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("tesmira-servers").FullName;
    /// <summary>
    /// Null until the first RestartAsync, which StartAsync calls before it hands out the object.
    /// </summary>
    private Servers _servers = null!;

    /// <summary>
    /// Carries no authorization of its own. A restart replaces it, so it should be read anew from
    /// here instead of being kept.
    /// </summary>
    public HttpClient Http { get; private set; } = null!;

    public string ContentFolder => Path.Combine(_folder, "content");

    public IEnumerable<Microsoft.AspNetCore.Routing.RouteEndpoint> Endpoints => _servers.Endpoints;

    /// <param name="alone">Whether they go on without a program.</param>
    /// <param name="prepare">Puts more into their data folder first; the content lies in "content" below it.</param>
    public static async Task<RunningServers> StartAsync(bool alone = true, Action<string>? prepare = null)
    {
        var running = new RunningServers();
        // The order is fixed: prepare may overwrite or add to the content, so that must exist
        // already, and the servers must not start before both are done.
        running.WriteContent();
        prepare?.Invoke(running._folder);
        await running.RestartAsync(alone);
        return running;
    }

    /// <param name="meanwhile">What happens to their files while they are down.</param>
    public async Task RestartAsync(bool alone = true, Action? meanwhile = null)
    {
        // The first start has nothing to stop. On a restart the old servers are gone before
        // meanwhile touches their files and before new ones open the same folder.
        if (_servers != null)
            await _servers.DisposeAsync();
        meanwhile?.Invoke();
        Directory.CreateDirectory(Path.Combine(_folder, "servers"));
        _servers = Servers.Build(
            new ServerOptions
            {
                DataFolder = _folder,
                ContentFolder = ContentFolder,
                Alone = alone,
            }
        );
        await _servers.StartAsync();
        // Set after the start, when the servers have the address at which they listen. Clients
        // from an earlier SignInAsync still point to the old one.
        Http = new HttpClient { BaseAddress = new Uri(_servers.Address) };
    }

    /// <summary>
    /// Gives the service of the servers now running; one fetched before a restart belongs to the
    /// old ones.
    /// </summary>
    public T Get<T>()
        where T : notnull => _servers.Get<T>();

    /// <summary>
    /// Throws TimeoutException after a minute if they go on running.
    /// </summary>
    public Task WaitForEndAsync() => _servers.WaitForEndAsync().WaitAsync(TimeSpan.FromMinutes(1));

    /// <summary>
    /// Authorized with the key of the servers now running, not with a user's session. A request
    /// message can be sent just once, so each call makes a new one.
    /// </summary>
    public HttpRequestMessage HostRequest(HttpMethod method, string path) =>
        new(method, path) { Headers = { Authorization = new AuthenticationHeaderValue("Bearer", _servers.Key) } };

    /// <summary>
    /// Sends a command such as "clock +16m" or, for a user, "coins 350". A command that is refused
    /// throws, so a test does not go on without its effect.
    /// </summary>
    public async Task SendCommandAsync(string command, string? user = null)
    {
        var request = HostRequest(HttpMethod.Post, user is null ? "host/behave" : $"host/behave?user={user}");
        request.Content = new StringContent(command);
        (await Http.SendAsync(request)).EnsureSuccessStatusCode();
    }

    /// <summary>Signs the user in and returns a client that acts for them.</summary>
    public async Task<HttpClient> SignInAsync(string user, bool debug = false)
    {
        // The host's key opens the session; from then on the returned client uses the session's
        // token. The order of sign-ins matters to tests that name users by number, such as
        // "user-1".
        var reply = await Http.SendAsync(HostRequest(HttpMethod.Post, $"host/session/{user}?debug={debug}"));
        var session = (await reply.Content.ReadFromJsonAsync<Session>())!;
        return new HttpClient
        {
            BaseAddress = Http.BaseAddress,
            DefaultRequestHeaders = { Authorization = new AuthenticationHeaderValue("Bearer", session.SessionToken) },
        };
    }

    public async ValueTask DisposeAsync()
    {
        // The servers stop first, since they work with files in the folder that is then deleted.
        await _servers.DisposeAsync();
        Directory.Delete(_folder, recursive: true);
    }

    /// <summary>
    /// The JSON of an avatar that wears the given items; with none, parts_sets is an empty list.
    /// </summary>
    public static JsonObject Look(int id, params int[] items) =>
        new()
        {
            ["id"] = id,
            ["base_body"] = "F001",
            ["parts_sets"] = new JsonArray([.. items.Select(item => (JsonNode)new JsonObject { ["id"] = item })]),
        };

    private void WriteContent()
    {
        // An empty Timestamp is the start of 1970, so both items have long been on sale.
        var master = new Api.AvatarMasterResponse();
        master.PartsSets.Add(
            new Api.PartsSet
            {
                Id = 1,
                Type = "Free",
                StartDate = new Timestamp(),
            }
        );
        master.PartsSets.Add(
            new Api.PartsSet
            {
                Id = 2,
                Type = "Purchased",
                StartDate = new Timestamp(),
            }
        );
        var folder = Directory.CreateDirectory(Path.Combine(_folder, "content", "master")).FullName;
        File.WriteAllText(Path.Combine(folder, "avatar-master.json"), JsonFormatter.Default.Format(master));
        // The first look wears item 1, the free one, so that nobody starts with something they
        // would have to buy.
        File.WriteAllText(Path.Combine(folder, "first-looks.json"), new JsonObject { ["avatars"] = new JsonArray(Look(0, 1)) }.ToJsonString());
        var texts = Directory.CreateDirectory(Path.Combine(_folder, "content", "built-in", "Tesmira", "Localize", "en")).FullName;
        // The texts are their own keys, but for those that hold a name.
        var table = JsonNode.Parse(File.ReadAllText(Path.Combine(TestTrip.FindContent(), "built-in", "Tesmira", "Localize", "en", "string.json")))!;
        // The keys come from the real content, so that must be found on the machine. They are
        // copied into a list first, because the loop changes the table it reads them from.
        foreach (var key in table.AsObject().Select(text => text.Key).ToList())
            table[key] = key;
        // These three keep a "%s", since otherwise the name put into the text would be lost and
        // tests could not look for it.
        table["live_comment_joined"] = "%s joined";
        table["live_comment_liked"] = "%s likes this";
        table["live_comment_followed"] = "%s is a new follower";
        File.WriteAllText(Path.Combine(texts, "string.json"), table.ToJsonString());
        var list = Directory.CreateDirectory(Path.Combine(_folder, "content", "bundles", "main_assets", "Android", "7")).FullName;
        // An empty object is enough for a list of bundles without entries.
        File.WriteAllText(Path.Combine(list, "main_assets.json"), "{}");
    }
}

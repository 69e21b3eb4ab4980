/*
 * Checks what the servers do when nothing more can be written. SQLite settings on each pooled
 * connection stand in for a full or read-only disk, /dev/full takes the log of a server process,
 * and a job that throws DiskFullException covers background work. For the database tests the order
 * matters: users sign in first, as that writes, and then SetOnAll puts the limit on the
 * connections before the requests under test are sent.
 */
using System.Net;
using System.Net.Http.Json;
using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

public sealed class FullDiskTests
{
    private const string Told = "The disk is full.";

    [Theory]
    [InlineData("host/session/")]
    [InlineData("fishing/")]
    [InlineData("gateway/")]
    [InlineData("upload/")]
    [InlineData("origin/faq/")]
    public async Task Every_route_reports_a_full_disk(string path)
    {
        await using var servers = await RunningServers.StartAsync(prepare: folder =>
        {
            EveryRouteTests.AddFishingTables(folder);
            // The message is replaced by a known text, so the test does not depend on the wording
            // that is shipped, and shows that the answer takes it from this table.
            var texts = Path.Combine(folder, "content", "built-in", "Tesmira", "Localize", "en", "string.json");
            var table = JsonNode.Parse(File.ReadAllText(texts))!;
            table["storage_full"] = Told;
            File.WriteAllText(texts, table.ToJsonString());
        });
        var anna = await servers.SignInAsync("anna");
        anna.DefaultRequestHeaders.Add("x-pumlo-session-token", anna.DefaultRequestHeaders.Authorization!.Parameter);
        // The file may not grow any more, and what is free in it is soon used.
        SetOnAll(servers.Get<Database>(), "max_page_count = 1", connections: 32);

        // The number makes each request differ from the one before, so that there is something new
        // to store and not a repeat. The FAQ needs none, because each try signs in for another
        // ticket.
        using var response = await FirstFailureAsync(
            path switch
            {
                "host/session/" => i => servers.Http.SendAsync(servers.HostRequest(HttpMethod.Post, $"{path}someone{i}")),
                "fishing/" => i =>
                    anna.SendAsync(new HttpRequestMessage(HttpMethod.Post, "fishing/user/login") { Headers = { { "x-pumlo-request-id", $"{i}" } } }),
                "origin/faq/" => _ =>
                    servers.Http.GetAsync($"{path}faq_cluster.html?ticket={servers.Get<PartnerAccounts>().SignIn("anna", folder: "/")}"),
                "upload/" => i => servers.Http.PutAsync(servers.Get<Uploads>().Sign("user-1", $"{i}"), new ByteArrayContent(new byte[10_000])),
                _ => i => anna.PostAsJsonAsync("gateway/api/v1/media/create", new { title = $"{i}" + new string('w', 90) }),
            }
        );

        Assert.Equal(HttpStatusCode.InsufficientStorage, response.StatusCode);
        Assert.Contains(Told, await response.Content.ReadAsStringAsync());
    }

    [Fact]
    public async Task Showing_the_coins_writes_nothing_to_disk()
    {
        await using var servers = await RunningServers.StartAsync();
        await servers.SignInAsync("anna");
        // SQLite now refuses writes on these connections, so a page that stored anything while
        // showing the coins would fail instead of containing 10000.
        SetOnAll(servers.Get<Database>(), "query_only = 1", connections: 32);

        var response = await servers.Http.SendAsync(servers.HostRequest(HttpMethod.Get, "host/users/user-1"));

        Assert.Contains("10000", await response.Content.ReadAsStringAsync());
    }

    /// <summary>Each connection has settings of its own, so all that lie in the pool are taken at once.</summary>
    private static int SetOnAll(Database database, string setting, int connections) =>
        database.Read(connection =>
        {
            // SQLite does not lower max_page_count below the present size of the file, so 1 means
            // "no larger than now".
            connection.Execute($"PRAGMA {setting}");
            // The next Read starts while this connection is still in use, so the pool has to hand
            // out another one. With 32, all 32 are held at the innermost call. The count must be
            // at least 1, since 0 would never reach the end, and the result is there merely
            // because Read returns one.
            return connections == 1 ? 0 : SetOnAll(database, setting, connections - 1);
        });

    private static async Task<HttpResponseMessage> FirstFailureAsync(Func<int, Task<HttpResponseMessage>> write)
    {
        // The first writes may still succeed in free pages, so it goes on until one fails. The
        // failed response is handed over undisposed, and the caller disposes it.
        for (var i = 0; i < 1000; i++)
            if (await write(i) is { IsSuccessStatusCode: false } failure)
                return failure;
        throw new InvalidOperationException("The disk never was full.");
    }

    [Fact]
    public async Task Requests_are_answered_even_without_disk_space_for_logs_and_temporary_files()
    {
        if (!File.Exists("/dev/full"))
            Assert.Skip("Only Linux has a device that is always full.");
        await using var servers = await ServerProcess.StartAsync(log: "/dev/full");
        // Repeated, so that requests go on being answered after writing the log has already
        // failed.
        for (var i = 0; i < 20; i++)
        {
            var session = await (await servers.Host.PostAsync("host/session/anna", null)).Content.ReadFromJsonAsync<Session>();
            Assert.Contains("10000", await servers.Host.GetStringAsync($"host/users/{session!.PumloId}"));
        }
        // Zeros are no PNG, so a refusal about the format shows that the upload was read and
        // judged in spite of the full disk.
        var picture = new MultipartFormDataContent { { new ByteArrayContent(new byte[100_000]), "file", "file.png" } };
        var refusal = await (await servers.SignInAsync("anna")).PostAsync("gateway/api/v1/streamer/image/upload", picture);
        Assert.Contains("A picture is a PNG file", await refusal.Content.ReadAsStringAsync());
    }

    /// <summary>An uncaught error in background work would stop all servers.</summary>
    [Fact]
    public async Task Failed_background_work_is_tried_again()
    {
        using var work = new RoomTheSecondTime();
        await work.StartAsync(CancellationToken.None);

        // If the first exception ended the work, HasRoom would never be set and this would throw a
        // TimeoutException after a minute.
        await work.HasRoom.Task.WaitAsync(TimeSpan.FromMinutes(1));
    }

    /// <summary>
    /// Throws on every run and signals from the second one on, so HasRoom is completed just when
    /// the base class calls Work again after a failure.
    /// </summary>
    private sealed class RoomTheSecondTime() : RepeatedWork(TimeSpan.FromMilliseconds(1), TimeProvider.System)
    {
        private bool _isSecondTime;

        public TaskCompletionSource HasRoom { get; } = new();

        protected override void Work()
        {
            // Tested before the field is set, or the first run would signal already. Later runs
            // come here again, and SetResult would throw on a completed task where TrySetResult
            // does not.
            if (_isSecondTime)
                HasRoom.TrySetResult();
            _isSecondTime = true;
            throw new DiskFullException();
        }
    }
}

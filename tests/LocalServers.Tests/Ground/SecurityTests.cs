/*
 * Checks how the servers guard themselves and their users: tokens end with a restart, foreign host
 * names are refused, a damaged database is set aside and reported, and names and texts are
 * cleaned. All but the test of UserText.Clean run against started servers, and two of them restart
 * these halfway.
 */
using System.Net;
using System.Net.Http.Json;

namespace Tesmira.LocalServers;

public class SecurityTests
{
    [Fact]
    public async Task A_token_is_valid_only_until_the_servers_restart()
    {
        await using var servers = await RunningServers.StartAsync();
        var anna = await servers.SignInAsync("anna");
        await servers.RestartAsync();

        servers.Http.DefaultRequestHeaders.Authorization = anna.DefaultRequestHeaders.Authorization;
        Assert.Equal(HttpStatusCode.Unauthorized, (await servers.Http.PostAsync("gateway/api/v1/avatar/list", null)).StatusCode);
    }

    [Fact]
    public async Task A_request_under_another_host_name_is_refused()
    {
        await using var servers = await RunningServers.StartAsync();
        // The same file is fetched first under the right name, so the later refusal can come only
        // from the host name. The port stays right as well.
        const string file = "bundles/main_assets/Android/7/main_assets.json";
        Assert.Equal(HttpStatusCode.OK, (await servers.Http.GetAsync(file)).StatusCode);

        servers.Http.DefaultRequestHeaders.Host = $"evil.example:{servers.Http.BaseAddress!.Port}";
        Assert.Equal(HttpStatusCode.BadRequest, (await servers.Http.GetAsync(file)).StatusCode);
    }

    [Theory]
    [InlineData(0, 9000)] // overwritten from its start
    [InlineData(4096, 20_000)] // its tables overwritten
    [InlineData(10_000, 0)] // cut short
    [InlineData(0, 0)] // emptied
    public async Task A_damaged_database_is_kept_and_reported_once_to_each_user(int intact, int noise)
    {
        var file = "";
        await using var servers = await RunningServers.StartAsync(prepare: folder => file = Path.Combine(folder, "servers", "state.db"));
        await servers.SignInAsync("anna");
        var junk = new byte[noise];
        // The fixed seed gives the same noise on each run, so a failure can be repeated.
        new Random(1).NextBytes(junk);
        byte[] damaged = [];
        await servers.RestartAsync(meanwhile: () =>
        {
            // With 4096 and 20,000, the first 4096 bytes stay and 20,000 random ones follow,
            // whatever the old length was. The file must have at least as many bytes as are to
            // stay, or the range throws.
            damaged = [.. File.ReadAllBytes(file)[..intact], .. junk];
            File.WriteAllBytes(file, damaged);
        });

        // The order of these calls counts: signing in is what reports the file, so anna's second
        // answer is empty while ben still gets his first. The file set aside must match the
        // damaged one byte for byte.
        Assert.Equal(damaged, File.ReadAllBytes(Assert.Single(await SetAsideAsync("anna"))));
        Assert.Empty(await SetAsideAsync("anna"));
        Assert.Single(await SetAsideAsync("ben"));

        async Task<string[]> SetAsideAsync(string user) =>
            (
                await (
                    await servers.Http.SendAsync(servers.HostRequest(HttpMethod.Post, $"host/session/{user}"))
                ).Content.ReadFromJsonAsync<Session>()
            )!.SetAside;
    }

    /// <summary>
    /// Line breaks in a row become one blank and control characters vanish. A text of nothing but
    /// invisible characters becomes empty. Of seven accents on one letter four stay, and a
    /// zero-width space between them does not start the count anew. The last case shows that joined
    /// emoji and the marks of Thai and Hindi survive.
    /// </summary>
    [Theory]
    [InlineData(" Hi\r\n\0all ", "Hi all")]
    [InlineData("a\u2028\u2028\u2029\u0085b", "a b")]
    [InlineData("\u200B", "")]
    [InlineData("\u3164 \u2800\uFE0F\u2060\u0301", "")]
    [InlineData("e\u0301\u0301\u0301\u0301\u0301\u200B\u0301\u0301", "e\u0301\u0301\u0301\u0301")]
    [InlineData("👨‍👩‍👧 1️⃣ ที่นี่ हिन्दी", "👨‍👩‍👧 1️⃣ ที่นี่ हिन्दी")]
    public void Texts_for_others_become_one_line_without_invisible_characters(string written, string shown) =>
        Assert.Equal(shown, UserText.Clean(written));

    [Fact]
    public async Task A_name_that_is_too_long_or_invisible_is_refused()
    {
        await using var servers = await RunningServers.StartAsync();
        // The second name is percent-encoded and consists of the zero-width space that Clean turns
        // into an empty text.
        foreach (var name in new[] { new string('w', 41), "%E2%80%8B" })
            Assert.Equal(
                HttpStatusCode.BadRequest,
                (await servers.Http.SendAsync(servers.HostRequest(HttpMethod.Post, $"host/session/{name}"))).StatusCode
            );
    }
}

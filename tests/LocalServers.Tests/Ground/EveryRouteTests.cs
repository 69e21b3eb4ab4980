/*
 * Starts the servers, turns every endpoint and HTTP method they have mapped into a Route, and runs
 * one attack on each: a stranger's token, another user's ids, or a malformed body. TryAllAsync
 * prepares the users and the live, then hands each route and one shared list of faults to the
 * attack, and asserts at the end that the list is empty. Route works out from the endpoint's
 * metadata which path and which body to send. The routes run one after another on the same
 * servers, so what one call changes is still there for the next.
 */
using System.Text;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization.Metadata;
using Microsoft.AspNetCore.Authorization;
using Microsoft.AspNetCore.Routing;
using Microsoft.AspNetCore.Routing.Patterns;

namespace Tesmira.LocalServers;

/// <summary>Tries every route that the servers have mapped, so a new one is tried without anybody adding it here.</summary>
public class EveryRouteTests
{
    /// <summary>
    /// The first user to sign in gets this id, so TryAllAsync has to sign in anna before eve.
    /// </summary>
    private const string Anna = "user-1";

    /// <summary>Ends of the paths by which one user is meant to change what is another's.</summary>
    private static readonly string[] MeantForOthers = ["live/like", "moderator/remove", "streamer/unblock", "streamer/unfollow"];

    private static readonly string[] BrokenBodies = ["", "{", "null", "7", "[null]", "{}", "\u00ff\u0001\u0002", """{"a":1,"a":2}""", new('[', 200)];

    /// <summary>
    /// An attack adds to the faults instead of asserting, so that one run names all failing routes.
    /// TryAllAsync groups the lines by what stands before " answers", so keep that word right after
    /// the route.
    /// </summary>
    private delegate Task Attack(Route route, RunningServers servers, HttpClient eve, List<string> faults);

    [Fact]
    public Task A_route_refuses_a_missing_or_wrong_token_unless_it_says_AllowAnonymous() =>
        TryAllAsync(
            async (route, servers, eve, faults) =>
            {
                // These routes are open to strangers on purpose, so an answer of 200 would be no
                // fault here.
                if (route.Endpoint.Metadata.GetMetadata<IAllowAnonymous>() is not null)
                    return;
                // The forger's header is well formed but its token came from no sign-in, while
                // servers.Http sends no token. Any status outside 400 to 499 is a fault, so a
                // redirect or a 500 counts as well as a 200.
                using var forger = new HttpClient { BaseAddress = eve.BaseAddress, DefaultRequestHeaders = { { "Authorization", "Bearer 1234" } } };
                // To the host's routes a user's token is a wrong one.
                foreach (var stranger in route.IsForHost ? [servers.Http, forger, eve] : new[] { servers.Http, forger })
                    if (await route.SendAsync(stranger, route.Body(Anna, 1)) is not (>= 400 and < 500) and var status)
                        faults.Add($"{route} answers a stranger with {status}");
            }
        );

    [Fact]
    public Task Requests_with_another_users_ids_change_nothing_of_theirs() =>
        TryAllAsync(
            async (route, servers, eve, faults) =>
            {
                // Rows are compared as whole texts, so a row that was changed or deleted is
                // missing afterwards and is reported. A row that was added is not.
                var before = RowsOf(Anna, servers);
                // Both a refusal and a success are accepted here, because the rows decide whether
                // harm was done.
                if (await route.SendAsync(eve, route.Body(Anna, 1)) is >= 500 and var status)
                    faults.Add($"{route} answers {status}");
                if (!MeantForOthers.Any(route.Path.EndsWith))
                    faults.AddRange(before.Except(RowsOf(Anna, servers)).Select(row => $"{route} lets eve change {row}"));
            }
        );

    [Fact]
    public Task A_malformed_body_is_a_client_error_and_never_a_server_error() =>
        TryAllAsync(
            async (route, _, eve, faults) =>
            {
                // These have the right shape but odd values: an empty text, negative numbers, 5000
                // digits, and null, which makes each list hold a single null.
                string[] odd = [route.Body("", 0), route.Body("-1", -1), route.Body(new('9', 5000), int.MaxValue), route.Body(null, 1)];
                // Each body goes out under both types, since the type may decide which reader gets
                // it.
                foreach (var body in BrokenBodies.Concat(odd))
                foreach (var type in new[] { "application/json", "multipart/form-data; boundary=x" })
                {
                    var status = await route.SendAsync(eve, body, type);
                    // Most bodies may succeed, as "{}" can be valid where all fields are optional.
                    // "{" cannot be read as JSON, so a route that declares a JSON body has to
                    // refuse it. The body is cut to 60 characters to keep the 5000 digits out of
                    // the message.
                    if (status >= 500 || (body == "{" && route.BodyType is not null && status < 400))
                        faults.Add($"{route} answers {status} to {body[..Math.Min(body.Length, 60)]}");
                }
            }
        );

    /// <summary>Anna is on air and has looks and coins; eve is signed in.</summary>
    private static async Task TryAllAsync(Attack attack)
    {
        await using var servers = await RunningServers.StartAsync(prepare: AddFishingTables);
        // The live must get the id 1, because the attacks put the number 1 into the bodies and
        // paths to point at it.
        Assert.Equal(1, await LiveTests.BeginAsync(await servers.SignInAsync("anna")));
        var eve = await servers.SignInAsync("eve");
        eve.DefaultRequestHeaders.Add("x-pumlo-session-token", eve.DefaultRequestHeaders.Authorization!.Parameter); // where fishing looks for it
        // An endpoint with two methods gives two routes, and one without method metadata gives
        // none.
        List<Route> routes =
        [
            .. from endpoint in servers.Endpoints
            from method in endpoint.Metadata.GetMetadata<IHttpMethodMetadata>()?.HttpMethods ?? []
            select new Route(endpoint, method),
        ];
        // Without this, an empty list or wrongly built paths would let all three tests pass with
        // nothing tried.
        Assert.Contains(routes, route => route.Path == "gateway/api/v1/live/finish");

        List<string> faults = [];
        foreach (var route in routes)
            await attack(route, servers, eve, faults);
        // Ten broken bodies that one route answers with 500 become one line. Faults about changed
        // rows are told apart by their whole text.
        Assert.True(faults.Count == 0, string.Join('\n', faults.DistinctBy(fault => fault.Split(" answers")[0])));
    }

    /// <summary>
    /// The folder content/master must exist already and must not hold these tables yet, or
    /// File.Copy throws.
    /// </summary>
    internal static void AddFishingTables(string folder)
    {
        foreach (var table in Directory.GetFiles(Path.Combine(TestTrip.FindContent(), "master"), "fish*.json"))
            File.Copy(table, Path.Combine(folder, "content", "master", Path.GetFileName(table)));
    }

    /// <summary>Every row of every table that names the user.</summary>
    private static List<string> RowsOf(string user, RunningServers servers) =>
        servers
            .Get<Database>()
            .Read(connection =>
                connection
                    .Select("SELECT name FROM sqlite_schema WHERE type = 'table'", row => row.GetString(0))
                    .SelectMany(table =>
                        connection.Select(
                            $"SELECT * FROM {table}",
                            row => $"{table}: |{string.Join('|', Enumerable.Range(0, row.FieldCount).Select(row.GetValue))}|"
                        )
                    )
                    .Where(row => row.Contains($"|{user}|"))
                    .ToList()
            );

    private sealed record Route(RouteEndpoint Endpoint, string Method)
    {
        /// <summary>
        /// Literal parts stay as they are and parameters are filled in, so
        /// "host/users/{userId}/coins" would become "host/users/user-1/coins". There is no leading
        /// slash, so the result is relative to the client's base address.
        /// </summary>
        public string Path => string.Join('/', Endpoint.RoutePattern.PathSegments.Select(segment => string.Concat(segment.Parts.Select(Fill))));

        public bool IsForHost => Path.StartsWith("host/");

        /// <summary>
        /// Null where the route declares no JSON body. Body then falls back to an object with just
        /// a live's and a user's id.
        /// </summary>
        public Type? BodyType => Endpoint.Metadata.GetMetadata<JsonBody>()?.Type;

        public override string ToString() => $"{Method} {Path}";

        /// <summary>A body of the shape that the route reads, with this text and this number everywhere.</summary>
        public string Body(string? text, int number) =>
            (
                BodyType is null ? new JsonObject { ["mediaId"] = number, ["pumloId"] = text } : Fill(BodyType, "", text, number, depth: 0)
            )!.ToJsonString();

        public async Task<int> SendAsync(HttpClient user, string body, string type = "application/json")
        {
            using var request = new HttpRequestMessage(new HttpMethod(Method), Path)
            {
                Content = new ByteArrayContent(Encoding.Latin1.GetBytes(body)),
            };
            request.Content.Headers.TryAddWithoutValidation("Content-Type", type);
            // Only the status is needed, so a long or endless reply is not waited for.
            using var reply = await user.SendAsync(request, HttpCompletionOption.ResponseHeadersRead);
            return (int)reply.StatusCode;
        }

        private static string Fill(RoutePatternPart part) =>
            part switch
            {
                RoutePatternLiteralPart literal => literal.Content,
                RoutePatternSeparatorPart separator => separator.Content,
                RoutePatternParameterPart parameter when NamesUser(parameter.Name) => Anna,
                _ => "1",
            };

        private static bool NamesUser(string name) => new[] { "user", "pumlo" }.Any(word => name.Contains(word, StringComparison.OrdinalIgnoreCase));

        /// <summary>
        /// Builds a value from the serializer's own description of the type, so a new field is
        /// filled without a change here. The elements of a list keep the name of its field, so a
        /// list of user ids also gets anna's id.
        /// </summary>
        private static JsonNode? Fill(Type type, string name, string? text, int number, int depth)
        {
            type = Nullable.GetUnderlyingType(type) ?? type;
            var shape = Calls.Format.GetTypeInfo(type);
            // The depth is tested first, which ends the recursion for types that contain
            // themselves. With anna's id as text, a string field "pumloId" gets "user-1" but a
            // string field "mediaId" gets "1", while any other text goes into all string fields.
            return shape.Kind switch
            {
                _ when depth > 4 => null,
                JsonTypeInfoKind.Object => new JsonObject(
                    shape.Properties.Select(field => KeyValuePair.Create(field.Name, Fill(field.PropertyType, field.Name, text, number, depth + 1)))
                ),
                JsonTypeInfoKind.Enumerable => new JsonArray(text is null ? null : Fill(shape.ElementType!, name, text, number, depth + 1)),
                JsonTypeInfoKind.Dictionary => new JsonObject(),
                // Some calls write the id of a live as a text.
                _ when type == typeof(string) => text is null || (text == Anna && !NamesUser(name)) ? $"{number}" : text,
                _ when type == typeof(bool) => true,
                _ => number,
            };
        }
    }
}

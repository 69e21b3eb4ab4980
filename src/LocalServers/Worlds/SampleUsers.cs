using System.Text.Json.Nodes;

namespace Tesmira.LocalServers;

/// <summary>The twelve users whom the sample worlds show. They wear the first looks in turn; nobody can sign in as one.</summary>
internal static class SampleUsers
{
    private static readonly List<string> Ids = [.. Enumerable.Range(0, 12).Select(number => $"sample{number:D20}")];

    /// <summary>Null for any other user.</summary>
    public static JsonNode? LookOf(string user, Catalogue catalogue) =>
        Ids.IndexOf(user) is >= 0 and var number ? JsonNode.Parse(catalogue.FirstLooks[number % catalogue.FirstLooks.Count]) : null;
}

namespace Tesmira.Core;

public class ServerJsonTests
{
    private sealed record Live(string Title = "none", Live? Next = null)
    {
        public IReadOnlyList<Live> Guests { get; init; } = [];
        public int? Count { get; init; }
    }

    /// <summary>Otherwise properties that are declared non-null would get a null, and fail wherever they are used.</summary>
    [Fact]
    public void A_null_in_JSON_keeps_the_default_value()
    {
        var live = ServerJson.Read<Live>("""{"title":null,"guests":[{"title":"null","guests":null}],"next":{"title":null},"count":"7"}""")!;

        Assert.Equal(("none", "none", 7), (live.Title, live.Next!.Title, live.Count));
        Assert.Equal("null", Assert.Single(live.Guests).Title);
        Assert.Empty(live.Guests[0].Guests);
        Assert.Null(ServerJson.Read<Live>("null"));
    }
}

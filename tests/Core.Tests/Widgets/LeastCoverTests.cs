/*
 * Tests where a message is put so that it covers as little as possible of the weighted things in a
 * window. FindPlace gets the usual place, and CoverOf then measures the place it chose.
 */
namespace Tesmira.Core;

public sealed class LeastCoverTests
{
    private static readonly Rect Window = new(0, 0, 400, 800);
    private static readonly Rect Usual = new(100, 200, 200, 40);

    [Theory]
    [InlineData(0, 0, 10, 10, true)] // nothing in its way
    [InlineData(150, 210, 50, 50, false)] // a face that is smaller than the message
    [InlineData(0, 100, 400, 300, false)] // a page that is larger
    public void A_message_stays_where_it_usually_is_unless_it_would_cover_something(float x, float y, float width, float height, bool stays)
    {
        SeenThing[] things = [new(new Rect(x, y, width, height), 1)];

        var place = LeastCover.FindPlace(Usual, things, Window);

        Assert.Equal((stays, 0), (place == Usual, LeastCover.CoverOf(place, things)));
    }

    [Fact]
    public void In_a_full_window_it_covers_what_matters_least()
    {
        // The two things fill the window. The message is 40 high and fits into the lower strip of
        // 100, which has weight 1, so its cover is 1.
        SeenThing[] things = [new(Window with { Height = 700 }, 4), new(new Rect(0, 700, 400, 100), 1)];

        var place = LeastCover.FindPlace(Usual, things, Window);

        Assert.Equal(1, LeastCover.CoverOf(place, things), 0.001);
    }

    [Fact]
    public void A_strip_hardly_higher_than_the_message_is_found()
    {
        // The gap from 511 to 556 is 45 high for a message of 40, so a search in steps wider than
        // 5 could miss it.
        SeenThing[] things = [new(new Rect(0, 0, 400, 511), 1), new(new Rect(0, 556, 400, 244), 1)];

        var place = LeastCover.FindPlace(Usual, things, Window);

        Assert.Equal(0, LeastCover.CoverOf(place, things));
    }
}

/*
 * Checks that CircleAnalyser accepts a closed ring of MaxClasses classes, refuses one with a
 * single class more, and ignores an open chain.
 */
using Analysers;

public class CircleAnalyserTests
{
    [Theory]
    [InlineData(CircleAnalyser.MaxClasses, true, false)]
    [InlineData(CircleAnalyser.MaxClasses + 1, true, true)]
    [InlineData(CircleAnalyser.MaxClasses + 1, false, false)] // a chain is no circle
    public async Task Classes_may_name_each_other_in_small_circles_only(int count, bool isClosed, bool isRefused)
    {
        // Class i names class i + 1; the modulo leads the last one back to C0.
        var classes = Enumerable.Range(0, count).Select(i => $"class C{i} {{ {(i + 1 < count || isClosed ? $"C{(i + 1) % count}? _next;" : "")} }}");
        var found = await Rules.FindAsync(new CircleAnalyser(), "Tesmira.Features", ("/house/src/App/Circle.cs", string.Join("\n", classes)));
        Assert.Equal(isRefused, found.Any());
    }
}

/*
 * Compiles a caller and the class it names under two folders and checks whether FloorAnalyser
 * reports the pair. The paths carry the test data, while the class bodies stay the same.
 */
using Analysers;

public class FloorAnalyserTests
{
    [Theory]
    [InlineData("App/State", "App/Windows", true)]
    [InlineData("App/State", "App/Stage", true)]
    [InlineData("App/Stage", "App/Windows", true)]
    [InlineData("App/Windows", "App/State", false)]
    [InlineData("App/Stage", "App/Stage", false)]
    [InlineData("App", "App/Windows", false)]
    [InlineData("App/State", "App/Elsewhere", true)] // a folder beside the three may use them all
    [InlineData("Fishing/Stage", "Fishing/Session", true)]
    public async Task A_floor_names_nothing_of_those_above_it(string own, string other, bool isRefused)
    {
        // Both files go into one compilation, so Answer resolves from either folder. Own folders
        // beginning with App get the assembly Tesmira.Features, the others Tesmira.Fishing.
        var found = await Rules.FindAsync(
            new FloorAnalyser(),
            own.StartsWith("App") ? "Tesmira.Features" : "Tesmira.Fishing",
            ($"/house/src/{own}/Live/Caller.cs", "class Caller { int Ask() => Answer.Value; }"),
            ($"/house/src/{other}/Live/Answer.cs", "static class Answer { public static int Value => 1; }")
        );
        Assert.Equal(isRefused, found.Any());
    }

    [Fact]
    public async Task A_comment_may_name_a_class_of_a_higher_floor()
    {
        // State may not use Windows in code, but here the name stands only in a cref.
        var found = await Rules.FindAsync(
            new FloorAnalyser(),
            "Tesmira.Features",
            ("/house/src/App/State/Live/Caller.cs", "/// <summary>See <see cref=\"Answer\"/>.</summary>\nclass Caller;"),
            ("/house/src/App/Windows/Live/Answer.cs", "class Answer;")
        );
        Assert.Empty(found);
    }
}

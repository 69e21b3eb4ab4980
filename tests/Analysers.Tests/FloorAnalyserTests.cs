using Analysers;

public class FloorAnalyserTests
{
    [Theory]
    [InlineData("State", "Windows", true)]
    [InlineData("State", "Stage", true)]
    [InlineData("Stage", "Windows", true)]
    [InlineData("Windows", "State", false)]
    [InlineData("Stage", "Stage", false)]
    [InlineData("", "Windows", false)]
    [InlineData("State", "Elsewhere", true)] // a folder beside the three may use them all
    public async Task A_floor_names_nothing_of_those_above_it(string own, string other, bool isRefused)
    {
        var found = await Rules.FindAsync(
            new FloorAnalyser(),
            "Tesmira.Features",
            ($"/house/src/App/{own}/Live/Caller.cs".Replace("//", "/"), "class Caller { int Ask() => Answer.Value; }"),
            ($"/house/src/App/{other}/Live/Answer.cs", "static class Answer { public static int Value => 1; }")
        );
        Assert.Equal(isRefused, found.Any());
    }

    [Fact]
    public async Task A_comment_may_name_a_class_of_a_higher_floor()
    {
        var found = await Rules.FindAsync(
            new FloorAnalyser(),
            "Tesmira.Features",
            ("/house/src/App/State/Live/Caller.cs", "/// <summary>See <see cref=\"Answer\"/>.</summary>\nclass Caller;"),
            ("/house/src/App/Windows/Live/Answer.cs", "class Answer;")
        );
        Assert.Empty(found);
    }
}

/*
 * Checks which null tests KeptObjectAnalyser refuses on engine objects held in fields or
 * auto-properties. Each case puts one statement into a method of the same small class and compares
 * the ids that Rules finds. The operators ?., ?? and ??= and patterns are refused there, while a
 * comparison with != is not.
 */
using Analysers;

public class KeptObjectAnalyserTests
{
    /// <summary>
    /// STATEMENT is replaced as text, so a case must compile against these members, or Rules fails
    /// the test.
    /// </summary>
    private const string Classes = """
        namespace Engine
        {
            public class EngineObject { public string Name = ""; public void Destroy() { } }
            public class Door : EngineObject { }
        }
        public interface IThing { }
        public class Room<T> where T : Engine.Door
        {
            private readonly Engine.Door? _door = null;
            private readonly T? _any = null;
            private readonly IThing? _thing = null;
            private Engine.Door? Kept { get; set; }
            private Engine.Door? Fixed { get; } = null;
            private Engine.Door? Found => null;
            private Engine.Door? Find() => null;
            private bool Test(Engine.Door other, object? anything)
            {
                STATEMENT
                return true;
            }
        }
        """;

    /// <summary>
    /// The expected list has one entry, so a statement reported twice would fail too. Neither a
    /// cast to object nor a leading "this." hides the field.
    /// </summary>
    [Theory]
    [InlineData("_door?.Destroy();")]
    [InlineData("Kept?.Destroy();")]
    [InlineData("Fixed?.Destroy();")]
    [InlineData("_any?.Destroy();")]
    [InlineData("Kept ??= other;")]
    [InlineData("var door = _door ?? other;")]
    [InlineData("var door = (object?)_door ?? other;")]
    [InlineData("if (_door is null) return false;")]
    [InlineData("if (_door is { Name: var name }) return false;")]
    [InlineData("if (this._door is Engine.EngineObject) return false;")]
    public async Task Null_operators_and_patterns_on_kept_engine_objects_are_refused(string statement) =>
        Assert.Equal(["KEPT001"], await RunAsync(statement));

    /// <summary>
    /// The parameter "anything" is not kept by the class, and in the last case ?. applies to the
    /// string Name, not to the door.
    /// </summary>
    [Theory]
    [InlineData("if (_door != null) _door.Destroy();")]
    [InlineData("Find()?.Destroy();")]
    [InlineData("Found?.Destroy();")]
    [InlineData("if (Find() is { } found) found.Destroy();")]
    [InlineData("var thing = _thing ?? null;")]
    [InlineData("if (anything is Engine.Door door) door.Destroy();")]
    [InlineData("var length = _door != null ? _door.Name?.Length : 0;")]
    public async Task Null_operators_on_search_results_and_plain_values_are_allowed(string statement) => Assert.Empty(await RunAsync(statement));

    private static Task<IEnumerable<string>> RunAsync(string statement) =>
        Rules.FindAsync(new KeptObjectAnalyser(), "House", ("Room.cs", Classes.Replace("STATEMENT", statement)));
}

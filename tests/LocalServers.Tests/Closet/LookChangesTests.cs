namespace Tesmira.LocalServers;

public class LookChangesTests
{
    /// <summary>
    /// Another program of the same user has saved looks since this one read a and b. A look is written as its key and content; the first that is sent
    /// is the selected one.
    /// </summary>
    [Theory]
    [InlineData("a1 b2", "a3 b1", "a", "", "a3 b2")] // each has changed one
    [InlineData("a1 b1 c1", "a3 b1", "a", "", "a3 b1 c1")] // the other has added one
    [InlineData("a1 b2", "a1 b1 d1", "d", "", "a1 b2 d1")] // this one has
    [InlineData("a2 b1", "b1", "", "a", "b1")] // deleted here
    [InlineData("b1", "a3 b1", "a", "", "b1 a3")] // changed here, deleted there
    [InlineData("b1", "a1 b1", "", "", "b1 a1")] // selected here, deleted there
    public void Only_changed_looks_are_saved(string stored, string sent, string changed, string deleted, string expected)
    {
        var looks = Read(sent);
        var changes = new LookChanges([.. changed.Select(static key => $"{key}")], [.. deleted.Select(static key => $"{key}")]);
        Assert.Equal(expected, string.Join(' ', changes.ApplyTo(Read(stored), looks, looks[0]).Select(static look => look.Key + look.Name)));
    }

    private static List<Look> Read(string looks) =>
        [.. looks.Split(' ').Select(static (look, id) => new Look(id, "F001", [], Name: look[1..], Key: look[..1]))];
}

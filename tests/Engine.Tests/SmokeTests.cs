/// <summary>
/// Shows only that the test project builds and its tests run.
/// </summary>
public class SmokeTests
{
    [Fact]
    public void Runs() => Assert.Equal(1, 1);
}

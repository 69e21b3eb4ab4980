/// <summary>
/// Pins down the results of small value types and helpers: random numbers, name hashes, rotations,
/// colours and curves. The tests share no state and need no running app. Several compare with fixed
/// literals, so a change of algorithm fails here even if the new results are consistent among
/// themselves.
/// </summary>
public class ValueTests
{
    [Fact]
    public void A_seed_always_gives_the_same_numbers()
    {
        var random = new SeededRandom(42);
        var state = random.State;
        // The range from 7 to 7 is empty and yields its lower bound instead of failing.
        int[] first = [random.Range(0, 1000), random.Range(0, 1000), random.Range(-5, 5), random.Range(7, 7)];
        var part = random.Next();
        random.State = state;
        Assert.Equal(first[0], random.Range(0, 1000));
        Assert.Equal("94 998 -2 7 0.7622222", string.Join(" ", first) + FormattableString.Invariant($" {part}"));
    }

    /// <summary>
    /// The literals are greater than int.MaxValue, so they need unchecked to become the signed
    /// values that the hash holds.
    /// </summary>
    [Theory]
    [InlineData("", unchecked((int)0x811c9dc5))]
    [InlineData("a", unchecked((int)0xe40c292c))]
    [InlineData("foobar", unchecked((int)0xbf9cf968))]
    public void A_name_hash_never_changes(string name, int hash) => Assert.Equal(hash, ((NameHash)name).Value);

    /// <summary>
    /// At x = 90 and 270, y and z turn about the same axis and cannot be told apart. The expected
    /// result puts the whole turn into y and leaves z at 0; at 89 they must still come out
    /// separately.
    /// </summary>
    [Theory]
    [InlineData(10, 20, 30)]
    [InlineData(300, 200, 350)]
    [InlineData(90, 40, 0)]
    [InlineData(270, 40, 0)]
    [InlineData(89, 359, 1)]
    [InlineData(0, 180, 0)]
    public void Angles_are_returned_as_they_were_set(float x, float y, float z)
    {
        var angles = Rotations.FromAngles(x, y, z).ToAngles();
        Assert.True(Vector3.Distance(new Vector3(x, y, z), angles) < 0.01f, angles.ToString());
    }

    [Fact]
    public void Rotations_turn_about_z_then_x_then_y_in_a_left_handed_world()
    {
        Assert.True(Near(Vector3.UnitX, Vector3.Transform(Vector3.UnitZ, Rotations.FromAngles(0, 90, 0))));
        Assert.True(Near(-Vector3.UnitY, Vector3.Transform(Vector3.UnitZ, Rotations.FromAngles(90, 0, 0))));
        var x = Rotations.FromAngles(20, 0, 0);
        var y = Rotations.FromAngles(0, 30, 0);
        var z = Rotations.FromAngles(0, 0, 40);
        // In a quaternion product the right factor acts first, so this is z, then x, then y.
        Assert.True((y * x * z).AngleTo(Rotations.FromAngles(20, 30, 40)) < 0.01f);
        // The direction has length 5, and the result is the unit vector: 3 / 5 and 4 / 5.
        Assert.True(Near(new Vector3(0.6f, 0, 0.8f), Vector3.Transform(Vector3.UnitZ, Rotations.Look(new Vector3(3, 0, 4), Vector3.UnitY))));
        // Opposite vectors have a cross product of zero and so give no axis; the half turn needs
        // another one.
        Assert.True(Near(-Vector3.UnitX, Vector3.Transform(Vector3.UnitX, Rotations.Between(Vector3.UnitX, -Vector3.UnitX))));
        // The difference is signed and takes the short way: from 10 back to 350 is -20, not 340.
        Assert.Equal(-20, Rotations.Difference(10, 350), 3);

        static bool Near(Vector3 expected, Vector3 actual) => Vector3.Distance(expected, actual) < 0.0001f;
    }

    [Theory]
    [InlineData("#f00", 1, 0, 0, 1)]
    [InlineData("#336699", 0.2f, 0.4f, 0.6f, 1)]
    [InlineData("#33669900", 0.2f, 0.4f, 0.6f, 0)]
    [InlineData("Yellow", 1, 1, 0, 1)]
    [InlineData("grey", 0.50196f, 0.50196f, 0.50196f, 1)]
    public void Colours_are_read_from_digits_and_names(string text, float r, float g, float b, float a)
    {
        Assert.True(Color.TryParse(text, out var color));
        Assert.True(Vector4.Distance(new(r, g, b, a), new(color.R, color.G, color.B, color.A)) < 0.0001f, color.ToString());
        var (hue, saturation, value) = color.ToHsv();
        // Alpha is no part of HSV and is passed on separately. Comparing as SKColor, with 8 bits a
        // channel, hides the rounding of the floats.
        Assert.Equal((SkiaSharp.SKColor)color, Color.FromHsv(hue, saturation, value, a));
    }

    [Theory]
    [InlineData("")]
    [InlineData("#12")]
    [InlineData("#12345g")]
    [InlineData("ActiveBorder")]
    [InlineData("nonsense")]
    public void An_invalid_colour_is_refused(string text) => Assert.False(Color.TryParse(text, out _));

    [Fact]
    public void A_curve_passes_its_keys_and_holds_its_ends()
    {
        // The keys are given in the wrong order on purpose of the check: the curve has to sort
        // them by time.
        var line = new Curve(new CurveKey(2, 3, 1, 1), new CurveKey(0, 1, 1, 1));
        Assert.Equal([1f, 1f, 2f, 3f, 3f], new[] { -1f, 0f, 1f, 2f, 9f }.Select(line.At));
        // An infinite tangent makes a step: the value stays 1 right up to the next key and is 5
        // exactly on it.
        var step = new Curve(new CurveKey(0, 1, 0, float.PositiveInfinity), new CurveKey(1, 5));
        Assert.Equal([1f, 5f], new[] { 0.99f, 1f }.Select(step.At));
    }
}

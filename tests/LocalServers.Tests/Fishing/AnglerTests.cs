/*
 * Moves the clock of a player's record forwards and backwards by years, and checks that season
 * level, pass, presents and login bonus survive without being granted twice. Seasons change when
 * the record is read, so the tests set the clock and then read again.
 */
namespace Tesmira.LocalServers;

public class AnglerTests
{
    private const double Year = 365 * 24 * 60 * 60;
    private readonly TestTrip _trip = new();

    /// <summary>
    /// Reads anew on each use, so that the record is brought up to the present time of the clock.
    /// </summary>
    private Angler Anna => _trip.Anglers.Read("anna");

    [Fact]
    public void A_clock_that_was_ahead_once_takes_nothing_and_gives_nothing_twice()
    {
        Anna.GainExp(500);
        Anna.TakePass();
        Anna.TakeLoginBonus();
        var level = Anna.Season.Level;
        var medals = Anna.Medals;

        _trip.Clock.Seconds += Year;
        Assert.Equal((1, false), (Anna.Season.Level, Anna.Season.HasPass));
        // Entering the new season has given its first rewards; this count must not grow when the
        // season comes a second time.
        var gifts = Anna.Presents.Count;
        _trip.Clock.Seconds -= Year;
        Assert.Equal((level, true), (Anna.Season.Level, Anna.Season.HasPass));
        Assert.Null(Anna.TakeLoginBonus());
        // A level of 1 would prove nothing, as a new season starts there as well.
        Assert.True(level > 1 && Anna.Medals >= medals);

        // The next season, when it really begins, has already given its first rewards.
        _trip.Clock.Seconds += Year;
        Assert.Equal((1, gifts), (Anna.Season.Level, Anna.Presents.Count));
    }

    [Fact]
    public void A_clock_that_was_behind_once_takes_nothing_and_gives_nothing_twice()
    {
        Anna.GainExp(500);
        Anna.TakePass();
        var level = Anna.Season.Level;
        var gifts = Anna.Presents.Count;

        // A machine whose clock has lost its power begins in 1970.
        _trip.Clock.Seconds -= 60 * Year;
        Assert.Equal((level, true), (Anna.Season.Level, Anna.Season.HasPass));
        _trip.Clock.Seconds += 60 * Year;
        Assert.Equal((level, true, gifts), (Anna.Season.Level, Anna.Season.HasPass, Anna.Presents.Count));
    }

    [Fact]
    public void What_was_only_reached_while_the_clock_was_ahead_is_kept_too()
    {
        _trip.Clock.Seconds += Year;
        // This player is first created while the clock is ahead, so there is no earlier season to
        // return to.
        var level = _trip.Anglers.Change(
            "new",
            angler =>
            {
                angler.GainExp(500);
                angler.TakePass();
                return angler.Season.Level;
            }
        );

        _trip.Clock.Seconds -= Year;
        var angler = _trip.Anglers.Read("new");
        Assert.Equal((level, true), (angler.Season.Level, angler.Season.HasPass));
        // The season has moved back with the clock and contains the present; its end is exclusive.
        Assert.True(angler.SeasonStart <= angler.Now && angler.Now < angler.SeasonEnd);
    }
}

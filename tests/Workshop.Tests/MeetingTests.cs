namespace Tesmira.Workshop;

/// <summary>
/// The journeys whose programs wait for each other. "./test" gives them a process of their own, since programs of one process draw in turns.
/// </summary>
public sealed class MeetingTests
{
    public static TheoryData<string> Journeys => SteppedJourney.Find(meetings: true);

    [Theory(SkipTestWithoutData = true)]
    [MemberData(nameof(Journeys))]
    public async Task The_program_takes_the_journey(string journey)
    {
        var lines = SteppedJourney.LinesOf(journey);
        var users = lines.SelectMany(static line => line.Users).Distinct().Count();
        using var seats = await WorkshopSeats.TakeForMeetingAsync(users, lines.Count);
        await SteppedJourney.TakeAsync(journey, SharedClock.Meeting);
    }
}

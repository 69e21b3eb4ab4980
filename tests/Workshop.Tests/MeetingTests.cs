namespace Tesmira.Workshop;

/// <summary>
/// The journeys whose programs wait for each other, of up to two users. "./test" gives them a process of their own, since programs of one process
/// draw in turns.
/// </summary>
public sealed class MeetingTests
{
    public static TheoryData<string> Journeys =>
        SteppedJourney.Find(static lines => JourneyFile.NeedsRealTime(lines) && SteppedJourney.UsersOf(lines) <= 2);

    [Theory(SkipTestWithoutData = true)]
    [MemberData(nameof(Journeys))]
    public Task The_program_takes_the_journey(string journey) => SteppedJourney.MeetAsync(journey);
}

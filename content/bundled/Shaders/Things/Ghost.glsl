//! shader "Things/Ghost"
//! color _Color 1 1 1 0.3
//! pass Surface blend=alpha depth=test

//! fragment
void main()
{
    Finish(_Color);
}
